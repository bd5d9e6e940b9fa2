import { join } from 'node:path';
import { app } from 'electron';
import type { Terminal } from '../../bridge/records';
import { thisComputer } from '../computer';
import { addedFolders } from './added_folders';
import { findTerminals } from './search';

export const addedFoldersFile = (): string => join(app.getPath('userData'), 'mt5_terminals.json');

/** The MetaTrader 5 terminals of this computer as they are now, the one used last first. */
export const qvMt5Terminals = (): Terminal[] => findTerminals(thisComputer(), addedFolders(addedFoldersFile()));
