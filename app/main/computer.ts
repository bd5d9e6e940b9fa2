import { freemem, totalmem } from 'node:os';
import { answer } from '../../bridge/host';
import { openedByUser } from './await_user';

export function qvRegisterComputerIpc(): void {
  answer('qvComputer', {
    // A Mac counts as used what it would give away at once.
    freeMemory: () => (process.platform === 'darwin' ? totalmem() / 4 : freemem()),
    openedByUser,
  });
}
