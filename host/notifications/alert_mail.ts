import type { Alert } from '../../bridge/records';
import type { askBuildService } from '../build_service';

const HALF_AN_HOUR = 30 * 60_000;
const TIMEOUT = 15_000;

/** Has the build service send alerts by mail, one for each problem in half an hour. Nobody learns whether it did. */
export function createAlertMail(ask: typeof askBuildService, now: () => number = Date.now) {
  const sent = new Map<string, number>();
  return ({ title, body, sev, key, token, meta }: Alert): void => {
    if (!token) return;
    const problem = key || title;
    const age = now() - (sent.get(problem) ?? Number.NEGATIVE_INFINITY);
    // A clock that was set back must not hold mails up.
    if (age >= 0 && age < HALF_AN_HOUR) return;
    sent.set(problem, now());
    void ask('/notify', { session_token: token, severity: sev, title, text: body, meta: meta ?? {} }, TIMEOUT);
  };
}
