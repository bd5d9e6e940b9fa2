import { always, type Contribution } from '../../contribution';
import { fillTemplate } from '../../mql';
import template from './friday_close.mqh';

export const fridayClose: Contribution = {
  on: ({ form }) => form.timeFilters.fridayClose.enabled,
  title: 'FRIDAY CLOSE',
  functions: ({ form }) => {
    const [hour = 0, minute = 0] = form.timeFilters.fridayClose.time.split(':').map(Number);
    return fillTemplate(template, { hour, minute });
  },
  steps: { gate: always('if(IsFridayClosed()) return;') },
};
