import { hostname } from 'node:os';
import { join } from 'node:path';
import { app, safeStorage } from 'electron';
import { answer } from '../../bridge/host';
import { PRODUCT } from '../../bridge/product';
import { SEAT_OPERATIONS, type SeatOperation } from '../../bridge/seat';
import { qvMt5Terminals } from '../terminal_discovery';

/** What the hosted-seat module is given when it is created. */
export interface SeatOptions {
  /** The build service's address. */
  api: string;
  /** Where the module keeps its files. */
  dir: string;
  /** The system's encryption for the user's data. */
  protect: { ok(): boolean; enc(text: string): Buffer; dec(sealed: Buffer): string };
  terminals: typeof qvMt5Terminals;
  /** How this computer is called. */
  device: string;
}

export type Seat = Record<SeatOperation, (credential: unknown, argument: unknown) => unknown>;

interface SeatModule {
  createSeat(options: SeatOptions): Seat;
}

const orElse =
  <T>(run: () => T, otherwise: T) =>
  (): T => {
    try {
      return run();
    } catch {
      return otherwise;
    }
  };

/** On Linux "basic_text" encrypts with a key that everybody knows. */
const canSeal = (): boolean =>
  safeStorage.isEncryptionAvailable() &&
  !(process.platform === 'linux' && safeStorage.getSelectedStorageBackend() === 'basic_text');

const options = (): SeatOptions => ({
  api: PRODUCT.buildService,
  dir: app.getPath('userData'),
  protect: {
    ok: orElse(canSeal, false),
    enc: (text) => safeStorage.encryptString(text),
    dec: (sealed) => safeStorage.decryptString(sealed),
  },
  terminals: orElse(qvMt5Terminals, []),
  device: `${(hostname() || 'computer').slice(0, 40)} (${process.platform})`,
});

function loadModule(): SeatModule | undefined {
  try {
    return require(join(__dirname, 'qv_seat'));
  } catch (error) {
    const [reason] = (error as Error).message.split('\n');
    console.warn(`[Run 24/7] not available: ${reason}`);
    return undefined;
  }
}

const isOperation = (name: string): name is SeatOperation => (SEAT_OPERATIONS as readonly string[]).includes(name);

/** The page's way to the hosted-seat module. Without the module nothing answers the page. */
export const seatBridge = {
  tag: 'Run 24/7',
  wire() {
    const module = loadModule();
    if (!module) return undefined;
    let seat: Seat | undefined;
    answer('qvSeat', {
      async call(name, credential, argument) {
        if (!isOperation(name)) return { ok: false, error: 'unknown request' };
        try {
          seat ??= module.createSeat(options());
          return await seat[name](credential, argument);
        } catch (error) {
          return { ok: false, error: error instanceof Error ? error.message : String(error) };
        }
      },
    });
    return undefined;
  },
};
