import { byId, element } from '../../base/dom';
import { wireDropZone } from '../../base/drop_zone';
import { publish } from '../../base/publish';
import { followAnalysis } from '../../report_analysis/state';
import { refuseLongPaste } from '../source/long_paste';
import { followReport, mqlClearSource, mqlConfirmSource, takeFile, unconfirm } from './confirm';
import { clearOptimiserSource, loadMQLFromText, startOptimiserSource } from './optimiser_source';
import { drawCard, sourceBox, sourceCard } from './source_card';

declare global {
  interface PageNames {
    /** Buttons of the source card on the Load Report page, and of the optimiser's. */
    mqlConfirmSource: () => void;
    mqlClearSource: () => void;
    loadMQLFromText: () => void;
  }
}

export function startIntake(): void {
  publish({ mqlConfirmSource, mqlClearSource, loadMQLFromText });
  byId('source-card-place')!.replaceWith(element(sourceCard()));
  drawCard();
  wireDropZone(byId('mql-upload-zone')!, ([file]) => void takeFile(file!));
  sourceBox().addEventListener('input', unconfirm);
  refuseLongPaste(sourceBox());
  startOptimiserSource();
  followAnalysis('source holder', {
    loaded: followReport,
    switched: followReport,
    clear() {
      followReport();
      clearOptimiserSource();
    },
  });
}
