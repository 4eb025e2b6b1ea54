import { readdir, readFile, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { promisify } from "node:util";
import { brotliCompress, constants, gzip } from "node:zlib";

const COMPRESSIBLE = /\.(?:css|js|json|svg|webmanifest)$/;

/** Kept beside each file, the smaller first. Browsers take Brotli only from safe addresses. */
export const COMPRESSED_COPIES = [
  { encoding: "br", extension: ".br", compress: compressWithBrotli },
  { encoding: "gzip", extension: ".gz", compress: promisify<Buffer, Buffer>(gzip) },
];

function compressWithBrotli(content: Buffer): Promise<Buffer> {
  // Higher qualities save a few hundredths, and take many times as long at every build.
  const params = { [constants.BROTLI_PARAM_QUALITY]: 5 };
  return promisify(brotliCompress)(content, { params });
}

/** Compresses the files of a built page once, so that no request has to wait for it. */
export async function compressSite(directory: string): Promise<void> {
  const files = await readdir(directory, { recursive: true });
  await Promise.all(
    files
      .filter((file) => COMPRESSIBLE.test(file))
      .map(async (file) => {
        const path = join(directory, file);
        const content = await readFile(path);
        await Promise.all(
          COMPRESSED_COPIES.map(async ({ extension, compress }) =>
            writeFile(path + extension, await compress(content)),
          ),
        );
      }),
  );
}
