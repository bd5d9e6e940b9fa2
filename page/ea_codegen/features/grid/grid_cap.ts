import { always, type Contribution } from '../../contribution';
import { inputGroup, inputLine, lines } from '../../mql';
import template from './grid_cap.mqh';

/** While the open losses reach the cap, nothing new opens: no grid level, no entry and no hedge. */
export const gridCap: Contribution = {
  on: ({ form }) => {
    const { enabled, exposureCap } = form.positionManagement.gridTrading;
    return enabled && exposureCap.enabled;
  },
  title: 'GRID EXPOSURE CAP',
  inputs: ({ form }) =>
    lines(
      inputGroup('Grid Exposure Cap'),
      inputLine('bool', 'UseGridExposureCap', true, 'Open nothing new while the open losses are too large'),
      inputLine(
        'double',
        'GridMaxFloatingLoss',
        form.positionManagement.gridTrading.exposureCap.maxFloatingLoss,
        'Largest open losses in account currency (0 = off)',
      ),
    ),
  functions: always(template),
  steps: { gate: always('if(!IsGridExposureOK()) return;') },
};
