import type { ServiceAnswer } from '../build_service';

/** What the build service tells of a build. */
export interface BuildInfo {
  uid: string;
  engine?: string;
  /** Whether the service can make this build again. */
  has_config?: boolean;
  revoked?: boolean;
  /** In seconds. */
  created?: number;
  capable?: boolean;
}

export interface Release {
  engine: string;
  version: string;
  /** In seconds. */
  released: number;
}

/** The newest releases of the engines on the charts. */
export interface Releases {
  builds: Map<string, BuildInfo>;
  releases: Map<string, Release>;
  error: string;
  /** The service does not accept the session. */
  refused?: boolean;
}

type Ask = (route: string, body: object, timeout?: number) => Promise<ServiceAnswer>;

const listIn = <T>(value: unknown): T[] => (Array.isArray(value) ? value.filter(Boolean) : []);

/** Asks the build service about all builds at once. */
export async function askReleases(uids: string[], token: string | undefined, ask: Ask): Promise<Releases> {
  const none = { builds: new Map(), releases: new Map() };
  if (!uids.length) return { ...none, error: '' };
  if (!token) return { ...none, error: 'Open QV-Roruduzev once so it can check for engine updates.' };
  const { status, json } = await ask('/qvx/builds/info', { session_token: token, uids });
  if (json?.ok !== true) {
    const refused = status === 401;
    const signIn = 'Open QV-Roruduzev and sign in again to check for engine updates.';
    return { ...none, error: refused ? signIn : 'The update check could not reach the server.', refused };
  }
  return {
    builds: new Map(listIn<BuildInfo>(json.builds).map((build) => [build.uid, build])),
    releases: new Map(listIn<Release>(json.releases).map((release) => [release.engine, release])),
    error: '',
  };
}
