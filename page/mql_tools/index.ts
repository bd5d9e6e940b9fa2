import type { Feature } from '../base/feature';
import { startCodeAnalyser } from './code_analyser';
import { startIntake } from './intake';
import { startLogicEditor } from './logic_editor';
import { startOptimiser } from './optimiser';

export const mqlTools: Feature = {
  tag: 'mql_tools',
  load() {
    startIntake();
    startCodeAnalyser();
    startLogicEditor();
    startOptimiser();
  },
};
