import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * A folder in one file, from which Electron starts an application. A list says where the contents begin that stand
 * behind it: `{ files: { 'a.js': { size: 5, offset: '0' }, folder: { files: … } } }`.
 */
export function archiveOf(folder: string): Buffer {
  const contents: Buffer[] = [];
  let end = 0;
  const add = (file: string) => {
    const content = readFileSync(file);
    contents.push(content);
    end += content.length;
    return { size: content.length, offset: `${end - content.length}` };
  };
  const listOf = (path: string): object => ({
    files: Object.fromEntries(
      readdirSync(path, { withFileTypes: true }).map((entry) => {
        const inside = join(path, entry.name);
        return [entry.name, entry.isDirectory() ? listOf(inside) : add(inside)];
      }),
    ),
  });
  const list = Buffer.from(JSON.stringify(listOf(folder)));
  // Four numbers of four bytes stand in front: the length of the next one, then what follows them, from the outside in.
  const padded = Buffer.concat([list, Buffer.alloc(-list.length & 3)]);
  const lengths = Buffer.from(Uint32Array.of(4, padded.length + 8, padded.length + 4, list.length).buffer);
  return Buffer.concat([lengths, padded, ...contents]);
}
