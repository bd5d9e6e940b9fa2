import type { Feature } from '../base/feature';
import { startCodeAnalyser } from './code_analyser';
import { startHolder } from './holder';
import { startLogicEditor } from './logic_editor';
import { startOptimiser } from './optimiser';

export const mqlTools: Feature = {
  tag: 'mql_tools',
  load() {
    startHolder();
    startCodeAnalyser();
    startLogicEditor();
    startOptimiser();
  },
};
