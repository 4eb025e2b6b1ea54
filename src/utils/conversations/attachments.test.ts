/*
 * Checks the size limits, the choice of free names, the names for pasted files and the labels. The
 * files are made in memory from zero bytes, so each test sets just the name, size and type that it
 * needs.
 */
import { expect, test } from "vitest";
import {
  getFilesFromDataTransfer,
  getUniqueNames,
  validateAttachments,
  getFileExtensionLabel,
} from "./attachments.ts";

const MEGABYTE = 1024 * 1024;
const file = (name: string, size = 0, type = "") =>
  new File([new Uint8Array(size)], name, { type });

test("a message takes three megabytes of attachments in all", () => {
  const full = file("full", 3 * MEGABYTE);
  expect(validateAttachments([full])).toEqual({ isValid: true });
  // One byte is fine by itself; it's the sum with the attached file that goes over.
  expect(validateAttachments([file("a", 1)], [full])).toMatchObject({ isValid: false });
  expect(validateAttachments([file("a", 2 * MEGABYTE), file("b", 2 * MEGABYTE)])).toEqual({
    isValid: false,
    errorMessage:
      "Total file size would be 4.0MB, exceeding the 3MB limit. Please select fewer or smaller files.",
  });
  // Single files are checked before the sum, so the message names "a", one byte too large, and
  // "c", but not "b".
  const large = [file("a", 3 * MEGABYTE + 1), file("b", 1), file("c", 4 * MEGABYTE)];
  expect(validateAttachments(large)).toEqual({
    isValid: false,
    errorMessage: "Files exceeding 3MB are not allowed: a, c",
    oversizedFiles: ["a", "c"],
  });
});

test("names are told apart without losing what they say", () => {
  // In the third row "a-2.txt" is in use, so the count goes on to 3. In the last, each character
  // takes 3 bytes: 78 of them and ".txt" make 238 of the 240 allowed, and a 79th would make 241.
  for (const [names, taken, expected] of [
    [["a.png", "a.png", "A.PNG"], [], ["a.png", "a-2.png", "A-3.PNG"]],
    [["a.png"], ["a.png", "a-2.png"], ["a-3.png"]],
    [["a-2.txt", "a.txt", "a.txt"], [], ["a-2.txt", "a.txt", "a-3.txt"]],
    [
      [".env", "x.tar.gz", "README"],
      [".env", "x.tar.gz", "README"],
      [".env-2", "x.tar-2.gz", "README-2"],
    ],
    [["語".repeat(100) + ".txt"], ["語".repeat(78) + ".txt"], ["語".repeat(78) + "-2.txt"]],
  ]) {
    expect(getUniqueNames(names ?? [], taken)).toEqual(expected);
  }
});

test("what the clipboard holds without a name gets one", () => {
  const pasted = [file("", 0, "image/jpeg"), file(" ", 0, "image/jpeg"), file("", 0, "text/x")];
  const items = pasted.map((item) => ({ getAsFile: () => item }));
  const payload = { files: [], items: [{ getAsFile: () => null }, ...items] };
  const names = getFilesFromDataTransfer(payload as unknown as DataTransfer).map(
    ({ name }) => name,
  );
  // Two files pasted within the same millisecond get the same time, and only then does the second
  // need "-2".
  expect(names).toEqual([
    expect.stringMatching(/^pasted-image-\d{13}\.jpg$/),
    expect.stringMatching(/^pasted-image-\d{13}(-2)?\.jpg$/),
    expect.stringMatching(/^pasted-image-\d{13}\.bin$/),
  ]);
  expect(new Set(names).size).toBe(3);
});

test("labels files by the last part of their name", () => {
  const names = ["report.final.pdf", "Makefile", "notes.", ""];
  expect(names.map(getFileExtensionLabel)).toEqual(["PDF", "MAKEFILE", "FILE", "FILE"]);
});
