import { existsSync } from "node:fs";
import { mkdir, mkdtemp, readFile, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { delimiter, join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { brandBundle } from "./brand-dev-desktop.ts";

/** Keeps each key of a property list in a file beside it. */
const plutil = `#!/bin/sh
case "$1" in
  -extract) cat "$6.$2" ;;
  -replace) printf %s "$4" > "$5.$2" ;;
esac
`;

test("the development bundle takes the product's name once, and never loses another bundle", async () => {
  const folder = await mkdtemp(join(tmpdir(), "tavrel-bundle-"));
  await writeFile(join(folder, "plutil"), plutil, { mode: 0o755 });
  vi.stubEnv("PATH", [folder, process.env.PATH].join(delimiter));
  const printed: unknown[] = [];
  const log = vi.spyOn(console, "log").mockImplementation((text) => void printed.push(text));
  const warn = vi.spyOn(console, "warn").mockImplementation((text) => void printed.push(text));
  onTestFinished(async () => {
    log.mockRestore();
    warn.mockRestore();
    vi.unstubAllEnvs();
    await rm(folder, { recursive: true });
  });
  const brand = () => {
    printed.length = 0;
    brandBundle(folder, "Product");
    return printed;
  };
  const pointer = join(folder, "path.txt");
  const install = async () => {
    await mkdir(join(folder, "dist", "Shell.app", "Contents"), { recursive: true });
    await writeFile(join(folder, "dist", "Shell.app", "Contents", "Info.plist"), "");
    await writeFile(pointer, "Shell.app/Contents/MacOS/Shell\n");
  };

  expect(brand()).toEqual([expect.stringContaining("path.txt — leaving the dev bundle alone.")]);
  await install();
  expect(brand()).toEqual([expect.stringContaining('now identifies as "Product"')]);
  expect(await readFile(pointer, "utf8")).toBe("Product.app/Contents/MacOS/Shell");
  const plist = join(folder, "dist", "Product.app", "Contents", "Info.plist");
  expect(await readFile(`${plist}.CFBundleName`, "utf8")).toBe("Product");
  expect(brand()).toEqual([]);

  await install();
  expect(brand()).toEqual([
    expect.stringContaining("Both Shell.app and Product.app exist — using the latter."),
  ]);
  expect(existsSync(join(folder, "dist", "Shell.app"))).toBe(true);
  expect(await readFile(pointer, "utf8")).toBe("Product.app/Contents/MacOS/Shell");
});
