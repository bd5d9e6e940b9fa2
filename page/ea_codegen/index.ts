import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { generateMQL5Code } from './assembly';
import { generateConditionCode } from './conditions/compile_list';
import { generateEA } from './generate';
import { CB_INPUTS, cbInputsAudit } from './input_table';

export const eaCodegen: Feature = {
  tag: 'ea_codegen',
  load: () => publish({ generateEA, generateMQL5Code, generateConditionCode, CB_INPUTS, cbInputsAudit }),
};
