import { app } from 'electron';
import { answer } from '../../bridge/host';
import { listData, qvResolveDataDir, readData } from './data_folder';

export function qvRegisterDataIpc(): void {
  const folder = () => qvResolveDataDir({ executable: app.getPath('exe'), program: app.getAppPath() });
  answer('qvData', {
    list: (options) => listData(folder(), options?.includePacked === true),
    read: (name) => readData(folder(), name).toString('utf8'),
    readBuffer: (name) => readData(folder(), name),
  });
}
