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
  /**
   * Whether the source already has the protection: the plan then says so. Protections without this function are not
   * `offered` to such a source.
   */
  isPresent?(expert: Expert): boolean;
  /** The note in the plan when the source already has the protection. Otherwise the card's own note is shown. */
  presentNote?(expert: Expert, found: Findings): string | undefined;
  card(found: Findings, expert: Expert): Pick<PlanItem, 'title' | 'desc' | 'impact' | 'note'> & { enabled?: boolean };
  /** The heading of the protection's inputs. */
  group?: string;
  inputs?(found: Findings): NewInput[];
  /** Functions and their variables, with places for the Expert Advisor's symbol and magic number. */
  code?: string | ((expert: Named) => string);
  /** The line that ends `OnTick`, or an entry check, while the protection blocks new trades. */
  guard?(found: Findings): string;
  /** The line in `OnTick` that calls the protection on each tick. */
  call?: string;
  /** Variables that the source's own functions will use. */
  variables?: string;
  /** The protection closes single trades, or gives them a stop. */
  exitsSingly?: true;
  /** The protection blocks new trades only where they are sent, so that exits in front of that place still run. */
  gatesOrders?: true;
  /** The protection finds the Expert Advisor's positions by their magic number. */
  needsMagic?: true;
  /** The protection only follows the prices or positions of the chart's symbol. */
  watchesChart?: true;
  /** Lines for other places in the source, or the reason why there is no place for them. */
  insertions?(expert: Expert, found: Findings): Insertion[] | string;
}
