import type { NewInput } from '../../mql_tools/source/changes/new_inputs';
import type { Analysis } from '../../report_analysis/types';
import type { Profile } from '../report/profile';
import type { Insertion } from '../source/changed_source';
import type { Expert, Named } from '../source/expert';
import type { PlanItem } from './plan_item';

/** What the loaded backtest says. */
export interface Findings {
  profile: Profile;
  report: Pick<Analysis, 'settings' | 'summary' | 'trades'>;
}

/** A protection says in one place what it adds, and when. */
export interface Protection {
  id: string;
  priority: PlanItem['priority'];
  category: string;
  offered(expert: Expert, found: Findings): boolean;
  /** Whether the source has it already: the plan then says so. Missing where `offered` leaves it out in that case. */
  isPresent?(expert: Expert): boolean;
  /** The note where the source has it already, in place of the card's note on the one to add. */
  presentNote?(expert: Expert, found: Findings): string | undefined;
  card(found: Findings, expert: Expert): Pick<PlanItem, 'title' | 'desc' | 'impact' | 'note'> & { enabled?: boolean };
  /** Stands over its inputs. */
  group?: string;
  inputs?(found: Findings): NewInput[];
  /** Functions and their variables, with places for the Expert Advisor's symbol and magic number. */
  code?: string | ((expert: Named) => string);
  /** The line that ends `OnTick`, or an entry check, while it blocks. */
  guard?(found: Findings): string;
  /** The line that lets it work on each tick. */
  call?: string;
  /** Variables that the source's own functions will use. */
  variables?: string;
  /** It closes or stops each trade for itself. */
  exitsSingly?: true;
  /** It keeps some new trades back where they are sent, behind what closes positions there. */
  gatesOrders?: true;
  /** It tells the Expert Advisor's positions by their magic number. */
  needsMagic?: true;
  /** It follows the prices or positions of the chart's symbol. */
  watchesChart?: true;
  /** Lines in other places, or why there is no place for them. */
  insertions?(expert: Expert, found: Findings): Insertion[] | string;
}
