/**
 * Reads the ordinary files out of a ustar archive held in memory. Bytes that start like gzip are
 * unpacked first, under a fixed limit; then the reader goes from header to header, checks each
 * one, slices out the content and moves on by whole blocks until a zero block or the end. The
 * caller's own limit applies to the content of the files. Separate errors tell a malformed archive
 * from one that is too large, and either ends the read without a partial result.
 */
export type TarballFile = {
  path: string;
  /** Of its content, in bytes. */
  size: number;
  /** Null for what isn't text. */
  text: string | null;
};

export class TarFormatError extends Error {
  override readonly name = "TarFormatError";
}

export class TarTooLargeError extends Error {
  override readonly name = "TarTooLargeError";

  constructor(maximum: number) {
    super(`tar: archive exceeds ${maximum} bytes unpacked`);
  }
}

const BLOCK = 512;

/** Files of 16 MiB with all that may stand between them. Kilobytes can unpack to gigabytes. */
const MAX_ARCHIVE_BYTES = 64 * 1024 * 1024;

const isGzip = (bytes: Uint8Array): boolean => bytes[0] === 0x1f && bytes[1] === 0x8b;

/** Stops as soon as too much has come out. */
async function gunzip(bytes: Uint8Array<ArrayBuffer>): Promise<Uint8Array> {
  const unpacked = new Blob([bytes]).stream().pipeThrough(new DecompressionStream("gzip"));
  const parts: Uint8Array[] = [];
  let size = 0;
  for (const reader = unpacked.getReader(); ;) {
    const { done, value } = await reader.read();
    if (done) break;
    size += value.length;
    // Checked before the chunk is kept, so the collected parts never exceed the limit.
    if (size > MAX_ARCHIVE_BYTES) {
      await reader.cancel();
      throw new TarTooLargeError(MAX_ARCHIVE_BYTES);
    }
    parts.push(value);
  }
  const archive = new Uint8Array(size);
  let offset = 0;
  for (const part of parts) {
    archive.set(part, offset);
    offset += part.length;
  }
  return archive;
}

const fieldDecoder = new TextDecoder();
/**
 * Fatal, so that invalid UTF-8 throws and decodeText can answer null instead of text with
 * replacement characters.
 */
const textDecoder = new TextDecoder("utf-8", { fatal: true });

/**
 * A field ends at its first NUL, or fills its whole length, as a name of exactly 100 bytes does.
 */
function readField(header: Uint8Array, start: number, length: number): string {
  const field = fieldDecoder.decode(header.subarray(start, start + length));
  return field.split("\0", 1)[0] ?? "";
}

function readSize(header: Uint8Array): number {
  // The high bit of the first byte marks a binary size, which the octal parsing below can't read.
  if ((header[124] ?? 0) & 0x80) {
    throw new TarFormatError("tar: base-256 size field is not supported");
  }
  const size = Number.parseInt(readField(header, 124, 12).trim() || "0", 8);
  // Asked this way round because NaN fails every comparison: size < 0 would let it pass.
  if (!(size >= 0)) throw new TarFormatError("tar: malformed size field");
  return size;
}

function readPath(header: Uint8Array): string {
  // The prefix is the front part of a long path; the slash between the two is stored in neither.
  const prefix = readField(header, 345, 155);
  const name = readField(header, 0, 100);
  return (prefix ? `${prefix}/${name}` : name).replace(/^\.\//, "");
}

function decodeText(bytes: Uint8Array): string | null {
  try {
    return textDecoder.decode(bytes);
  } catch {
    return null;
  }
}

/** The files of a ustar archive, whether compressed or not. Links and folders are left out. */
export async function parseTarball(
  bytes: Uint8Array<ArrayBuffer>,
  { maxTotalBytes }: { maxTotalBytes: number },
): Promise<TarballFile[]> {
  const archive = isGzip(bytes) ? await gunzip(bytes) : bytes;
  const files: TarballFile[] = [];
  let total = 0;
  for (let offset = 0; offset + BLOCK <= archive.length;) {
    const header = archive.subarray(offset, offset + BLOCK);
    if (header.every((byte) => byte === 0)) break;
    if (readField(header, 257, 5) !== "ustar") {
      throw new TarFormatError("tar: not a ustar archive");
    }
    const size = readSize(header);
    const start = offset + BLOCK;
    const end = start + size;
    if (end > archive.length) {
      throw new TarFormatError("tar: member runs past the end of the archive");
    }
    const type = readField(header, 156, 1);
    // A NUL and "0" both mark an ordinary file, and readField turns the NUL into an empty string.
    if (type === "" || type === "0") {
      total += size;
      if (total > maxTotalBytes) throw new TarTooLargeError(maxTotalBytes);
      files.push({ path: readPath(header), size, text: decodeText(archive.subarray(start, end)) });
    }
    // Content is padded to whole blocks: 12 bytes take 512, 513 take 1024 and 0 take none. Members
    // left out are stepped over in the same way.
    offset = start + Math.ceil(size / BLOCK) * BLOCK;
  }
  return files;
}
