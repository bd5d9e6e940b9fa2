import type { Strategy } from '../strategy/read_strategy';
import { generateMQL5Code } from './assembly';
import { cbInputsAudit } from './input_table';
import { type GenerationParameters, generationParameters } from './parameters';

/** The forms' Expert Advisor. Throws where a row or the trader's own texts cannot be written as MQL5. */
export function writeExpert(strategy: Strategy): { source: string; form: GenerationParameters } {
  const form = generationParameters(strategy);
  const source = generateMQL5Code(form);
  cbInputsAudit(source);
  return { source, form };
}
