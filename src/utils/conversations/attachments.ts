import { I18nKey } from "#/i18n/declaration.ts";
import { cutText } from "./tool-record.ts";

const MAX_ATTACHMENT_FILE_BYTES = 3 * 1024 * 1024;
const MAX_ATTACHMENTS_TOTAL_BYTES = MAX_ATTACHMENT_FILE_BYTES;

type AttachmentValidation =
  { isValid: true } | { isValid: false; errorMessage: string; oversizedFiles?: string[] };

/** Whether the new files can go with the same message as those that it has. */
export function validateAttachments(
  added: readonly File[],
  attached: readonly File[] = [],
): AttachmentValidation {
  const oversizedFiles = added
    .filter(({ size }) => size > MAX_ATTACHMENT_FILE_BYTES)
    .map(({ name }) => name);
  if (oversizedFiles.length > 0) {
    const errorMessage = `Files exceeding 3MB are not allowed: ${oversizedFiles.join(", ")}`;
    return { isValid: false, errorMessage, oversizedFiles };
  }
  const total = [...attached, ...added].reduce((sum, { size }) => sum + size, 0);
  if (total <= MAX_ATTACHMENTS_TOTAL_BYTES) return { isValid: true };
  const megabytes = (total / 1024 / 1024).toFixed(1);
  return {
    isValid: false,
    errorMessage: `Total file size would be ${megabytes}MB, exceeding the 3MB limit. Please select fewer or smaller files.`,
  };
}

/** Disks take 255 bytes, and a number may be added. */
const MAX_NAME_BYTES = 240;

function splitName(name: string): [stem: string, extension: string] {
  const [, stem = name, extension = ""] = /^(.+?)(\.[^.]{0,20})?$/s.exec(name) ?? [];
  return [stem, extension];
}

function shortenName(name: string): string {
  const [stem, extension] = splitName(name);
  const fits = (text: string) => new Blob([text, extension]).size <= MAX_NAME_BYTES;
  let short = stem;
  while (short && !fits(short)) short = cutText(short, short.length - 1, "");
  return short + extension;
}

/** The next free one of "name.txt", "name-2.txt", "name-3.txt" for each, in their order. */
export function getUniqueNames(names: readonly string[], taken: readonly string[] = []): string[] {
  // To many a disk, two names that differ only in case, or in how an accent is written, are one.
  const fold = (name: string) => name.normalize().toLowerCase();
  const used = new Set(taken.map(fold));
  return names.map(shortenName).map((name) => {
    const [stem, extension] = splitName(name);
    let unique = name;
    for (let count = 2; used.has(fold(unique)); count++) {
      unique = `${stem}-${count}${extension}`;
    }
    used.add(fold(unique));
    return unique;
  });
}

const renameFile = (file: File, name: string): File => {
  const { type, lastModified } = file;
  return name === file.name ? file : new File([file], name, { type, lastModified });
};

/** Files of one message are told apart by their names alone, here and in the workspace. */
export function makeNamesUnique(files: readonly File[], taken: readonly string[] = []): File[] {
  const names = getUniqueNames(
    files.map(({ name }) => name),
    taken,
  );
  return files.map((file, index) => renameFile(file, names[index] ?? file.name));
}

export function splitImagesForUpload(images: readonly File[], markedNames: readonly string[]) {
  const isMarked = ({ name }: File) => markedNames.includes(name);
  return {
    /** They travel within the message. */
    imagesToEmbed: images.filter((image) => !isMarked(image)),
    imagesAsFiles: images.filter(isMarked),
  };
}

/** What the agent is told: the user's text, and the names under which it finds the files. */
export function describeUploadedFiles(
  text: string,
  fileNames: readonly string[],
  t: (key: I18nKey) => string,
): string {
  if (fileNames.length === 0) return text;
  const title = t(I18nKey.CHAT_INTERFACE$AUGMENTED_PROMPT_FILES_TITLE);
  const list = `${title}: ${fileNames.join("\n\n")}`;
  return text ? `${text}\n\n${list}` : list;
}

const IMAGE_EXTENSIONS = new Map([
  ["image/png", "png"],
  ["image/jpeg", "jpg"],
  ["image/jpg", "jpg"],
  ["image/gif", "gif"],
  ["image/webp", "webp"],
  ["image/bmp", "bmp"],
]);

function withName(file: File): File {
  if (file.name.trim()) return file;
  const fallback = file.type.startsWith("image/") ? "png" : "bin";
  const extension = IMAGE_EXTENSIONS.get(file.type) ?? fallback;
  return renameFile(file, `pasted-image-${Date.now()}.${extension}`);
}

/** The files that were pasted or dropped, each with a name of its own. */
export function getFilesFromDataTransfer({ files, items }: DataTransfer): File[] {
  const found =
    files.length > 0 ? [...files] : [...items].flatMap((item) => item.getAsFile() ?? []);
  return makeNamesUnique(found.map(withName));
}

export function getFileExtensionLabel(fileName: string): string {
  return fileName.split(".").at(-1)?.toUpperCase() || "FILE";
}
