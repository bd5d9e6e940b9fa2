import { findGuards, type Guards } from '../../mql_tools/source/findings/guards';
import { idleInputs } from '../../mql_tools/source/findings/idle_inputs';
import { orderMagic } from '../../mql_tools/source/findings/magic';
import { isULVRGeneratedCode } from '../../mql_tools/source/findings/own_source';
import { managementIn } from '../../mql_tools/source/findings/tick';
import { statementsIn } from '../../mql_tools/source/reading/statements';
import { type Place, SourceView } from '../../mql_tools/source/reading/view';
import { namesIn } from '../../strategy/mql_pattern';

/** Words that show what an Expert Advisor does besides its entries. They also count in comments. */
const SHAPE = {
  hasAI: ['Brain_Score', 'calculateConfidence', 'AI_Confidence', 'CalculateAI', 'aiScore'],
  hasHedge: ['OpenHedge', 'CheckHedging', 'HasHedge', 'HedgeLoss'],
  hasGrid: ['GridLevel', 'buyGridCount', 'sellGridCount', 'CheckGridEntry', 'CheckGridTPSL'],
  hasBrain: ['Brain_OnTick', 'Brain_OnInit', 'Brain_CanOpenNew'],
  hasPositionLoop: ['PositionsTotal', 'PositionGetTicket'],
} as const;
type Shape = { [K in keyof typeof SHAPE]: boolean };

const mentions = (text: string, words: readonly string[]): boolean =>
  words.some((word) => text.includes(word.toLowerCase()));

/** The names that new functions need. */
export interface Named {
  source: SourceView;
  /** The name of the magic number that all orders carry. */
  magic: string | undefined;
  /** How the code names the traded symbol: `_Symbol` or `TradeSymbol`. */
  symbol: string;
}

/** What the protections want to know of an Expert Advisor. */
export interface Expert extends Named {
  /** The source with blanks in place of functions that the Blueprint or the optimiser has added before. */
  theirs: SourceView;
  shape: Shape;
  /** Written by this application. */
  isOwn: boolean;
  tick: Place | undefined;
  /** Inputs to which a new value changes nothing, with the reason. */
  idle: ReadonlyMap<string, string>;
  /** Whether one of these words stands anywhere, in any case, comments included. */
  mentions(...words: string[]): boolean;
  /** Whether the code has this word. */
  has(word: string): boolean;
  guards: Guards;
}

/**
 * Finds a function of this application also in copies by earlier versions, which print, compare times and tell accounts
 * apart in other words. All other lines must be the same, even comments: if one is reworded in the template, older
 * copies of the function are no longer found.
 */
function inAnyVersion(code: string): RegExp {
  const lines = code.split('\n').filter((line) => !/Print|TimeCurrent|[Aa]ccount/.test(line));
  const others = '\n(?:.*(?:Print|TimeCurrent|[Aa]ccount).*\n)*';
  return new RegExp(lines.map((line) => line.replace(/[^\w\s]/g, '\\$&')).join(others));
}

/** The same source, with blanks of the same length for pieces of it. */
function without(source: SourceView, pieces: readonly string[]): SourceView {
  const text = pieces.reduce(
    (rest, piece) => rest.replace(inAnyVersion(piece), (found) => found.replace(/[^\n]/g, ' ')),
    source.text,
  );
  return text === source.text ? source : new SourceView(text);
}

/** Reads a source. `added` gives the functions that this application may have put into it before. */
export function readExpert(source: SourceView, added: (expert: Named) => readonly string[]): Expert {
  const isOwn = isULVRGeneratedCode(source.text);
  const idle = idleInputs(source);
  const named = {
    source,
    magic: orderMagic(source),
    symbol: isOwn && source.input('TradeSymbol') && !idle.has('TradeSymbol') ? 'TradeSymbol' : '_Symbol',
  };
  const theirs = without(source, added(named));
  const tick = source.body('OnTick');
  const [text, theirText] = [source.text.toLowerCase(), theirs.text.toLowerCase()];
  const words = new Set(namesIn(source.code));
  return {
    ...named,
    theirs,
    isOwn,
    tick,
    shape: Object.fromEntries(
      Object.entries(SHAPE).map(([trait, names]) => [trait, mentions(theirText, names)]),
    ) as Shape,
    idle,
    guards: findGuards(source, theirs),
    mentions: (...names) => mentions(text, names),
    has: (word) => words.has(word),
  };
}

/**
 * Where a new call goes in `OnTick`: at its start. Our own sources first test price and history there, so in these the
 * call goes in front of the first one that looks after open positions.
 */
export function callPlace({ source, isOwn, tick }: Expert): number | undefined {
  if (!isOwn || !tick) return tick?.start;
  const statements = statementsIn(source.code, tick);
  const first = statements.findIndex(({ start, end }) => managementIn(source.code.slice(start, end)).length > 0);
  return statements[first - 1]?.end ?? tick.start;
}
