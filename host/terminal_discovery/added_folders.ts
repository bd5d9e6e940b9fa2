import { readStore, writeStore } from '../store';
import { terminalId } from './search';

const LOST =
  'The list of terminals that you added by hand could not be read, so they are not watched. Add them again in the window that installs an engine.';

/** Data folders that the user added by hand, in that order. */
export const addedFolders = (file: string): string[] =>
  readStore<unknown[]>(file, [], LOST).filter((folder) => typeof folder === 'string');

export function addFolder(file: string, folder: string): void {
  const folders = addedFolders(file);
  if (!folders.includes(folder)) writeStore(file, [...folders, folder]);
}

export const forgetFolder = (file: string, id: string): void =>
  writeStore(
    file,
    addedFolders(file).filter((folder) => terminalId('m', folder) !== id),
  );
