import sharp from "sharp";
import { expect, test } from "vitest";
import {
  generateIcons,
  listIcnsTypes,
  listIcoEntries,
  REQUIRED_ICNS_TYPES,
  REQUIRED_ICO_SIZES,
} from "./generate-icons.ts";

test("both icons hold every size, the small ones as plain pixels", async () => {
  const background = { r: 10, g: 20, b: 30, alpha: 1 };
  const png = await sharp({ create: { width: 1024, height: 1024, channels: 4, background } })
    .png()
    .toBuffer();
  const { ico, icns } = await generateIcons(png);
  expect(listIcoEntries(ico)).toEqual(
    REQUIRED_ICO_SIZES.map((size) => ({ size, isPng: size > 48 })),
  );
  expect(listIcnsTypes(icns)).toEqual(expect.arrayContaining(REQUIRED_ICNS_TYPES));

  // Behind the header of the first bitmap: blue, green, red, opacity.
  const bitmap = ico.readUInt32LE(6 + 12);
  expect([...ico.subarray(bitmap + 40, bitmap + 44)]).toEqual([30, 20, 10, 255]);
  // 256 equal pixels of a plane are two runs, of 130 and of 126.
  const planes = icns.subarray(16, 16 + 12);
  expect([...planes]).toEqual([255, 10, 251, 10, 255, 20, 251, 20, 255, 30, 251, 30]);

  await expect(generateIcons(Buffer.from("no picture"))).rejects.toThrow(
    "unsupported image format",
  );
});
