/*
 * Scales one PNG to the sizes that the Windows and macOS icon containers need and packs the
 * results into two buffers. The containers' byte layouts live in icon-files.ts; what is decided
 * here is which sizes go in as raw pixels and which as PNG. Run as a program, it takes no
 * arguments, reads icon.png from the desktop build resources and writes both icons beside it.
 * Writing starts after both have been made, so a picture that cannot be decoded leaves the old
 * icons as they were.
 */
import { readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import sharp from "sharp";
import { isStartedProgram } from "../node-program.ts";
import { APPLICATION_DIRECTORY } from "../stack/state-directory.ts";
import { refuseArguments, runCommand } from "./run-command.ts";
import {
  listIcnsTypes,
  listIcoEntries,
  makeIcns,
  makeIcnsPlanes,
  makeIco,
  makeIconBitmap,
  type IcnsChunk,
} from "./icon-files.ts";

export { listIcnsTypes, listIcoEntries };

export const REQUIRED_ICO_SIZES = [16, 24, 32, 48, 64, 128, 256];
/** The small views of the Windows shell show a default icon in place of a PNG. */
const LARGEST_BITMAP = 48;

const ICNS_PLANES = [
  { type: "is32", maskType: "s8mk", size: 16 },
  { type: "il32", maskType: "l8mk", size: 32 },
];
/**
 * Types may share a pixel size, as ic08 and ic13 do with 256, so the type is the key here.
 */
const ICNS_PNGS = {
  ic07: 128,
  ic08: 256,
  ic09: 512,
  ic10: 1024,
  ic11: 32,
  ic12: 64,
  ic13: 256,
  ic14: 512,
};
/**
 * The mask types are not listed, though each plane type is written together with its mask.
 */
export const REQUIRED_ICNS_TYPES = [
  ...ICNS_PLANES.map(({ type }) => type),
  ...Object.keys(ICNS_PNGS),
];

function scale(png: Buffer, size: number) {
  // The raw form needs ensureAlpha: the code that takes the pixels steps four bytes at a time, and
  // an opaque PNG could yield three. A picture that is not square would be cropped, which is how
  // sharp resizes by default.
  return sharp(png).resize(size, size, { kernel: "cubic" }).ensureAlpha();
}

async function convertToIco(png: Buffer): Promise<Buffer> {
  const images = REQUIRED_ICO_SIZES.map(async (size) => {
    const scaled = scale(png, size);
    return {
      size,
      image:
        size > LARGEST_BITMAP
          ? await scaled.png().toBuffer()
          : makeIconBitmap(size, await scaled.raw().toBuffer()),
    };
  });
  // Promise.all keeps the order of the sizes, whichever is ready first.
  return makeIco(await Promise.all(images));
}

async function convertToIcns(png: Buffer): Promise<Buffer> {
  const chunks: IcnsChunk[] = [];
  for (const { type, maskType, size } of ICNS_PLANES) {
    const { colours, mask } = makeIcnsPlanes(await scale(png, size).raw().toBuffer());
    chunks.push({ type, data: colours }, { type: maskType, data: mask });
  }
  for (const [type, size] of Object.entries(ICNS_PNGS)) {
    chunks.push({ type, data: await scale(png, size).png().toBuffer() });
  }
  return makeIcns(chunks);
}

/** The Windows and the macOS icon of a square PNG. */
export async function generateIcons(png: Buffer): Promise<{ ico: Buffer; icns: Buffer }> {
  const ico = await convertToIco(png);
  const icns = await convertToIcns(png);
  return { ico, icns };
}

if (isStartedProgram(import.meta.filename)) {
  await runCommand("generate-icons", async () => {
    refuseArguments();
    const directory = join(APPLICATION_DIRECTORY, "desktop", "build-resources");
    const { ico, icns } = await generateIcons(await readFile(join(directory, "icon.png")));
    await writeFile(join(directory, "icon.ico"), ico);
    await writeFile(join(directory, "icon.icns"), icns);
    const sizes = listIcoEntries(ico).map(({ size }) => size);
    console.log(
      `icon.ico (${sizes.join("/")}px, ${ico.length} B), icon.icns (${listIcnsTypes(icns).join(",")}, ${icns.length} B)`,
    );
  });
}
