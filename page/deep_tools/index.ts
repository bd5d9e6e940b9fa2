import type { Feature } from '../base/feature';
import { publish } from '../base/publish';
import { findings } from '../report_analysis/findings';
import { bpEngineGate, startBlueprint } from './blueprint';
import { buildBlueprint } from './blueprint/run';
import { later } from './chain';
import { buildDeepResults, startDeepAnalysis } from './deep_analysis';
import { simInit, startSimulator } from './simulator';
import { SIM } from './simulator/state';
import { DA } from './state';

declare global {
  interface PageNames {
    /** What Deep Analysis and the Strategy Blueprint found in the report on display. */
    DA: typeof DA;
    /** The impact simulator's last replay, and what it wrote. */
    SIM: typeof SIM;
  }
}

function runBlueprint(): void {
  try {
    buildBlueprint();
  } catch (error) {
    console.error('Blueprint error:', error);
  }
  bpEngineGate();
}

export const deepTools: Feature = {
  tag: 'deep_tools',
  load() {
    publish({ DA, SIM });
    findings.latest = DA;
    startDeepAnalysis();
    startBlueprint();
    startSimulator();
    // One click, three pages: the results, then the Blueprint, then the simulator.
    buildDeepResults.after('blueprint', () => later(400, runBlueprint));
    buildDeepResults.after('impact simulator', () => later(800, simInit));
  },
};
