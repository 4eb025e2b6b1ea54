/**
 * Packs named texts into a gzip-compressed ustar archive in memory. For each member the content is
 * encoded first, since the header needs its length in bytes; then come header, content and zero
 * padding up to the next 512-byte block. Two zero blocks end the archive before it is compressed.
 */
export type ArchiveMember = {
  /** A relative path of 100 bytes at most. */
  name: string;
  content: string;
  /** Permission bits. */
  mode?: number;
};

const BLOCK = 512;
const ORDINARY_FILE = 0o644;

const encoder = new TextEncoder();

function buildHeader({ name, mode = ORDINARY_FILE }: ArchiveMember, size: number): Uint8Array {
  const path = encoder.encode(name);
  if (path.length > 100) throw new Error(`tar: name too long for a ustar header: ${name}`);
  const header = new Uint8Array(BLOCK);
  const write = (offset: number, text: string) => header.set(encoder.encode(text), offset);
  // Zero-padded digits closed by a NUL: a size of 9 becomes 00000000011 and the NUL, 12 bytes.
  const octal = (value: number, length: number) => `${value.toString(8).padStart(length, "0")}\0`;
  header.set(path);
  write(100, octal(mode, 7) + octal(0, 7) + octal(0, 7) + octal(size, 11) + octal(0, 11));
  // The sum counts its own place as blanks.
  write(148, `${" ".repeat(8)}0`);
  write(257, "ustar\x0000");
  // Has to follow the other writes, since the sum covers every byte of the header.
  const sum = header.reduce((total, byte) => total + byte, 0);
  write(148, `${octal(sum, 6)} `);
  return header;
}

function gzip(bytes: Blob): Promise<ArrayBuffer> {
  return new Response(bytes.stream().pipeThrough(new CompressionStream("gzip"))).arrayBuffer();
}

/** The bundle of a script automation: a compressed ustar archive. */
export async function createTarGz(
  members: readonly ArchiveMember[],
): Promise<Uint8Array<ArrayBuffer>> {
  const parts = members.flatMap((member) => {
    const content = encoder.encode(member.content);
    // The bytes missing to a full block: 503 for a content of 9, none for 0 or 512.
    const padding = new Uint8Array(-content.length & (BLOCK - 1));
    return [buildHeader(member, content.length), content, padding] as Uint8Array<ArrayBuffer>[];
  });
  return new Uint8Array(await gzip(new Blob([...parts, new Uint8Array(2 * BLOCK)])));
}
