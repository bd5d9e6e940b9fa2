export interface Part {
  name: string;
  content: Uint8Array;
}

const CENTRAL_END = 0x06054b50;
const CENTRAL_ENTRY = 0x02014b50;
const LOCAL_HEADER = 30;
const GZIP_HEADER = new Uint8Array([0x1f, 0x8b, 8, 0, 0, 0, 0, 0, 0, 255]);

/** As a gzip file, since the browser compares that with its checksum and length: damage never turns into other figures. */
async function inflate(packed: Uint8Array<ArrayBuffer>, checks: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const file = new Blob([GZIP_HEADER, packed, checks]);
  return new Uint8Array(await new Response(file.stream().pipeThrough(new DecompressionStream('gzip'))).arrayBuffer());
}

/** The parts of a zipped file whose names `wanted` accepts. Throws when one of them is damaged. */
export async function unzip(bytes: Uint8Array<ArrayBuffer>, wanted: (name: string) => boolean): Promise<Part[]> {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  let end = bytes.length - 22;
  while (view.getUint32(end, true) !== CENTRAL_END) end--;
  const parts: Part[] = [];
  let at = view.getUint32(end + 16, true);
  for (let left = view.getUint16(end + 10, true); left > 0; left--) {
    if (view.getUint32(at, true) !== CENTRAL_ENTRY) throw new Error('the list of parts is damaged');
    const word = (offset: number) => view.getUint16(at + offset, true);
    const name = new TextDecoder().decode(bytes.subarray(at + 46, at + 46 + word(28)));
    if (wanted(name)) {
      const local = view.getUint32(at + 42, true);
      const start = local + LOCAL_HEADER + view.getUint16(local + 26, true) + view.getUint16(local + 28, true);
      const packed = bytes.subarray(start, start + view.getUint32(at + 20, true));
      const checks = new Uint8Array([...bytes.subarray(at + 16, at + 20), ...bytes.subarray(at + 24, at + 28)]);
      parts.push({ name, content: word(10) === 0 ? packed : await inflate(packed, checks) });
    }
    at += 46 + word(28) + word(30) + word(32);
  }
  return parts;
}
