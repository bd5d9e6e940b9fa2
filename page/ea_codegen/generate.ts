import { byId } from '../base/dom';
import { formFaults } from '../custom_build/form_faults';
import { generateMQL5Code } from './assembly';
import { cbInputsAudit } from './input_table';
import { type GenerationParameters, readParameters } from './parameters';

declare global {
  interface PageNames {
    generateEA: () => boolean;
  }
}

/** Writes the form's Expert Advisor into the output dialog. False after a failure, which leaves the earlier source. */
export function generateEA(): boolean {
  try {
    const faults = formFaults();
    if (faults.length) throw new Error(faults.join('\n'));
    const form = readParameters();
    const source = generateMQL5Code(form);
    cbInputsAudit(source);
    show(source);
    window.showToast(`✅ EA Generated! ${rowCount(form)} conditions | ${form.timeframesArray.join(', ')}`, 'gr');
    return true;
  } catch (error) {
    console.error('EA Generation Error:', error);
    const reason = error instanceof Error ? error.message : String(error);
    alert(`❌ ERROR GENERATING EA:\n\n${reason}\n\nCheck browser console for details.`);
    return false;
  }
}

function show(source: string): void {
  const title = byId('outputModalTitle');
  if (title) title.textContent = '⚡ Generated MQL5 EA Code';
  const view = byId('output');
  if (!view) throw new Error('the page has no view for the source');
  view.textContent = source;
  view.hidden = false;
}

const rowCount = (form: GenerationParameters): number =>
  form.buyEntryConditions.length +
  form.sellEntryConditions.length +
  form.buyExitConditions.length +
  form.sellExitConditions.length;
