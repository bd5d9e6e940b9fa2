/** MD5 (RFC 1321) of a text's UTF-8 bytes. It tells two presets apart; it protects nothing. */
const SHIFTS = [
  [7, 12, 17, 22],
  [5, 9, 14, 20],
  [4, 11, 16, 23],
  [6, 10, 15, 21],
] as const;
const SINES = Array.from({ length: 64 }, (_, i) => Math.floor(Math.abs(Math.sin(i + 1)) * 2 ** 32));

const MIXES = [
  (b: number, c: number, d: number) => (b & c) | (~b & d),
  (b: number, c: number, d: number) => (b & d) | (c & ~d),
  (b: number, c: number, d: number) => b ^ c ^ d,
  (b: number, c: number, d: number) => c ^ (b | ~d),
] as const;
const WORDS = [
  (i: number) => i,
  (i: number) => (5 * i + 1) % 16,
  (i: number) => (3 * i + 5) % 16,
  (i: number) => (7 * i) % 16,
] as const;

/** The bytes, a closing 1 bit, zeros up to a full block of 64, and the length in bits. */
function padded(bytes: Uint8Array): DataView {
  const view = new DataView(new ArrayBuffer(Math.ceil((bytes.length + 9) / 64) * 64));
  new Uint8Array(view.buffer).set(bytes);
  view.setUint8(bytes.length, 0x80);
  view.setBigUint64(view.byteLength - 8, BigInt(bytes.length) * 8n, true);
  return view;
}

export function md5(text: string): string {
  const view = padded(new TextEncoder().encode(text));
  const sum = Int32Array.of(0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476);
  for (let block = 0; block < view.byteLength; block += 64) {
    let [a, b, c, d] = sum as unknown as [number, number, number, number];
    for (let i = 0; i < 64; i++) {
      const round = i >> 4;
      const word = view.getInt32(block + 4 * WORDS[round]!(i), true);
      const mixed = (a + MIXES[round]!(b, c, d) + SINES[i]! + word) | 0;
      const shift = SHIFTS[round]![i % 4]!;
      [a, b, c, d] = [d, (b + ((mixed << shift) | (mixed >>> (32 - shift)))) | 0, b, c];
    }
    [a, b, c, d].forEach((value, at) => {
      sum[at]! += value;
    });
  }
  return Array.from(new Uint8Array(sum.buffer), (byte) => byte.toString(16).padStart(2, '0')).join('');
}
