/** The two icon containers, by their published formats. */

export type IcoImage = { size: number; image: Buffer };
export type IcnsChunk = { type: string; data: Buffer };

const PNG_SIGNATURE = 0x89504e47;
const ICO_ENTRY_BYTES = 16;

/** RGBA pixels as an icon's bitmap: blue first, from the bottom up, with a mask of one bit a pixel. */
export function makeIconBitmap(size: number, pixels: Buffer): Buffer {
  // The bitmap starts at this 40-byte header, without the file header of a .bmp. Fields that are
  // not written stay zero.
  const header = Buffer.alloc(40);
  header.writeUInt32LE(header.length, 0);
  header.writeInt32LE(size, 4);
  // The height counts the mask, too.
  header.writeInt32LE(size * 2, 8);
  header.writeUInt16LE(1, 12);
  header.writeUInt16LE(32, 14);
  // Mask rows are filled up to whole groups of four bytes: 16 pixels need 2 bytes and take 4, 48
  // need 6 and take 8.
  const maskRowBytes = Math.ceil(size / 32) * 4;
  const colours = Buffer.alloc(size * size * 4);
  const mask = Buffer.alloc(size * maskRowBytes);
  for (let y = 0; y < size; y += 1) {
    const row = size - 1 - y;
    for (let x = 0; x < size; x += 1) {
      const from = (y * size + x) * 4;
      const to = (row * size + x) * 4;
      colours.set(pixels.subarray(from, from + 4), to);
      // The subarray is a view, so this turns red, green, blue around within the colours
      // themselves; opacity stays fourth.
      colours.subarray(to, to + 3).reverse();
      if (pixels[from + 3] === 0) {
        const place = row * maskRowBytes + (x >> 3);
        // The leftmost pixel has the highest bit: x = 10 sets 0x20 in the second byte of its row.
        // Only a fully transparent pixel is masked.
        mask[place] = (mask[place] ?? 0) | (0x80 >> (x & 7));
      }
    }
  }
  header.writeUInt32LE(colours.length + mask.length, 20);
  return Buffer.concat([header, colours, mask]);
}

export function makeIco(images: IcoImage[]): Buffer {
  const header = Buffer.alloc(6 + images.length * ICO_ENTRY_BYTES);
  header.writeUInt16LE(1, 2);
  header.writeUInt16LE(images.length, 4);
  // Offsets count from the start of the file. With seven images the first lies at 6 + 7 * 16 =
  // 118, and each next one right behind the last.
  let offset = header.length;
  for (const [index, { size, image }] of images.entries()) {
    const entry = 6 + index * ICO_ENTRY_BYTES;
    // 0 stands for 256.
    header.writeUInt8(size % 256, entry);
    header.writeUInt8(size % 256, entry + 1);
    header.writeUInt16LE(1, entry + 4);
    header.writeUInt16LE(32, entry + 6);
    header.writeUInt32LE(image.length, entry + 8);
    header.writeUInt32LE(offset, entry + 12);
    offset += image.length;
  }
  return Buffer.concat([header, ...images.map(({ image }) => image)]);
}

export function listIcoEntries(ico: Buffer): { size: number; isPng: boolean }[] {
  // Trusts the count in the header: a buffer that is cut short makes the reads throw a RangeError.
  return Array.from({ length: ico.readUInt16LE(4) }, (_, index) => {
    const entry = 6 + index * ICO_ENTRY_BYTES;
    return {
      size: ico.readUInt8(entry) || 256,
      isPng: ico.readUInt32BE(ico.readUInt32LE(entry + 12)) === PNG_SIGNATURE,
    };
  });
}

/** Runs of 3 to 130 equal bytes in two bytes, anything else in stretches of up to 128. */
function packBytes(bytes: Buffer): Buffer {
  const runAt = (start: number) => {
    let end = start + 1;
    // A run ends at 130 because its length plus 125 must fit a byte: 3 becomes 128 and 130 becomes
    // 255. Lower first bytes are left for the stretches.
    while (end < bytes.length && end - start < 130 && bytes[end] === bytes[start]) end += 1;
    return end - start;
  };
  const packed: number[] = [];
  for (let start = 0; start < bytes.length;) {
    const run = runAt(start);
    if (run >= 3) {
      packed.push(run + 125, bytes[start] ?? 0);
      start += run;
      continue;
    }
    let end = start;
    // The run at the start is shorter than three here, so a stretch takes at least one byte and
    // the outer loop moves on. Bytes 7 7 9 9 9 become 1 7 7 (a stretch of two), then 128 9.
    while (end < bytes.length && end - start < 128 && runAt(end) < 3) end += 1;
    packed.push(end - start - 1, ...bytes.subarray(start, end));
    start = end;
  }
  return Buffer.from(packed);
}

/** The small macOS sizes: packed red, green and blue planes, and the opacity in a chunk of its own. */
export function makeIcnsPlanes(pixels: Buffer): { colours: Buffer; mask: Buffer } {
  // Each plane is packed by itself, so no run crosses from one colour into the next.
  const plane = (channel: number) =>
    Buffer.from(pixels.filter((_, index) => index % 4 === channel));
  return {
    colours: Buffer.concat([0, 1, 2].map((channel) => packBytes(plane(channel)))),
    mask: plane(3),
  };
}

export function makeIcns(chunks: IcnsChunk[]): Buffer {
  const withHeader = (type: string, data: Buffer) => {
    const header = Buffer.alloc(8);
    header.write(type, "latin1");
    // The length counts the eight bytes of the header, too. The outer "icns" wrapper follows the
    // same rule.
    header.writeUInt32BE(header.length + data.length, 4);
    return Buffer.concat([header, data]);
  };
  return withHeader("icns", Buffer.concat(chunks.map(({ type, data }) => withHeader(type, data))));
}

export function listIcnsTypes(icns: Buffer): string[] {
  const types: string[] = [];
  for (let offset = 8; offset < icns.length;) {
    types.push(icns.toString("latin1", offset, offset + 4));
    const length = icns.readUInt32BE(offset + 4);
    // A length of zero would keep the offset in place and the loop would never end.
    if (length < 8) throw new Error(`The ICNS chunk at byte ${offset} has no valid length`);
    offset += length;
  }
  return types;
}
