import type { Terminal } from '../../bridge/records';
import type { Computer } from '../computer';
import type { Memory } from './memory';
import { openOrders, orderFolders } from './orders';
import { withRunningCopy } from './running_copy';
import { type Scan, scanCharts } from './terminal/scan';
import type { StartLog } from './terminal/starts';

/** What one look has found on this computer. */
export interface Sight extends Scan {
  terminals: Terminal[];
  orders: ReturnType<typeof openOrders>;
}

export interface Surroundings {
  computer: Computer;
  now(): number;
  terminals(): Terminal[];
  /** Data folders that the trader has added by hand. */
  addedFolders(): string[];
}

export async function lookAround(around: Surroundings, memory: Memory, starts: StartLog): Promise<Sight> {
  const sight: Sight = {
    terminals: [],
    charts: [],
    fault: '',
    orders: openOrders(orderFolders(around.computer, around.addedFolders())),
  };
  try {
    sight.terminals = around.terminals();
    const { charts, fault } = scanCharts(sight.terminals, around.now());
    sight.fault = fault;
    for (const chart of charts) sight.charts.push(await withRunningCopy(chart, memory.recordOf(chart.ownUid), starts));
  } catch (error) {
    sight.fault = (error as Error).message;
  }
  return sight;
}
