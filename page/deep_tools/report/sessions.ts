import type { Tone } from '../../base/components';

/** A part of the day, from its first hour to its last, both included. Hours 7 and 8 belong to two sessions. */
export interface Session {
  name: string;
  tone: Tone;
  from: number;
  to: number;
}

export const SESSIONS: readonly Session[] = [
  { name: 'Tokyo / Asian', tone: 'amber', from: 0, to: 8 },
  { name: 'London Open', tone: 'green', from: 7, to: 12 },
  { name: 'London/NY Overlap', tone: 'violet', from: 13, to: 17 },
  { name: 'NY Session', tone: 'blue', from: 18, to: 23 },
];

export const bySession = <T extends { hour: number }>(trades: readonly T[]): { session: Session; trades: T[] }[] =>
  SESSIONS.map((session) => ({
    session,
    trades: trades.filter(({ hour }) => hour >= session.from && hour <= session.to),
  }));
