/** What page, host and the hosted-seat module say to each other. Times are Unix seconds. */

export const SEAT_OPERATIONS = [
  'status',
  'request',
  'login',
  'cmd',
  'engines',
  'attach',
  'remove',
  'code',
  'move',
  'release',
] as const;

export type SeatOperation = (typeof SEAT_OPERATIONS)[number];

/** Every refusal says why, in words for the trader. */
export interface SeatReply {
  ok?: boolean;
  code?: string;
  error?: string;
}

export interface SeatEngine {
  /** The file's name without ".ex5". */
  name: string;
  sha256: string;
  symbol: string;
  period: string;
  /** Whether the file on the seat is the one that was sent. */
  verified: boolean;
}

export interface SeatReport {
  state?: string;
  account?: string | number;
  /** The name of the broker's server. */
  server?: string;
  figures?: { balance?: number; equity?: number; currency?: string; positions?: unknown[] };
  engines?: SeatEngine[];
}

export interface SeatRequest {
  kind: string;
  status: string;
  created_at: number;
  result?: { error?: string; text?: string } | null;
}

export interface SeatLine {
  /** "15:35:02 Engine (XAUUSD,M5): message" */
  line: string;
  at?: number;
}

export interface SeatStatus extends SeatReply {
  /** Managed from this computer. */
  here?: boolean;
  gone?: 'moved' | 'ended' | '';
  host_online?: boolean;
  status?: SeatReport | null;
  status_at?: number;
  cmds?: SeatRequest[];
  lines?: SeatLine[];
}

/** An engine that is installed on this computer. */
export interface LocalEngine {
  build_uid: string;
  name: string;
  /** The terminal's label. */
  terminal: string;
  terminalId: string;
}

export interface SeatLogin {
  login: string;
  server: string;
  password: string;
  /** The seat may keep the password for restarts. */
  remember: boolean;
}

export interface SeatAttachment {
  /** None for a build that the build service prepares anew. */
  terminalId?: string;
  build_uid: string;
  name: string;
  symbol: string;
  period: string;
  /** The trader accepts that the strategy trades twice. */
  consent: boolean;
}

export interface AttachReply extends SeatReply {
  file?: string;
  sha256?: string;
  /** The checksum of the file on this computer. */
  local_sha256?: string;
  symbol?: string;
  period?: string;
}
