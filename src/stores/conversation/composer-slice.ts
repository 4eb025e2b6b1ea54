/*
 * Keeps the attachments, loading names and handed-over messages of the message composer as a slice
 * of a larger store. Images and files are held as File objects, while the marks for upload as
 * file, pasted and loading are lists of names, so a name has to stand for one attachment. A
 * message waits in its field until it is cleared or the next one replaces it.
 */
import type { ComposerAttachments } from "#/stores/pending-message.ts";
import { makeNamesUnique } from "#/utils/conversations/attachments.ts";
import type { SetSlice } from "./set-slice.ts";

type MessageTarget = "conversation" | "home";

/** What the composer holds apart from its text, and what other parts of the page give it. */
export type ComposerSlice = ComposerAttachments & {
  pastedImageNames: readonly string[];
  loadingFiles: readonly string[];
  loadingImages: readonly string[];
  /** For the composer to take over. The time tells a second one of the same text. */
  messageToSend: {
    text: string;
    timestamp: number;
    target: MessageTarget;
    attachments?: ComposerAttachments;
  } | null;
  /**
   * Both restore methods write here, so the later call replaces a message that is still waiting.
   * isKept is set by restoreMessageToInput alone and tells the two apart.
   */
  messageRestoreIfEmpty: {
    text: string;
    timestamp: number;
    isKept?: true;
    /** Where it was written, if that matters. */
    conversationId?: string | null;
    attachments?: ComposerAttachments;
  } | null;
  submittedMessage: string | null;
  shouldHideSuggestions: boolean;

  addImages: (images: readonly File[]) => void;
  addFiles: (files: readonly File[]) => void;
  addAttachments: (attachments: ComposerAttachments) => void;
  removeImage: (index: number) => void;
  removeFile: (index: number) => void;
  toggleImageUploadAsFile: (name: string) => void;
  markImagesAsPasted: (names: readonly string[]) => void;
  clearImages: () => void;
  clearFiles: () => void;
  clearAllFiles: () => void;
  addFileLoading: (name: string) => void;
  addImageLoading: (name: string) => void;
  removeFileLoading: (name: string) => void;
  removeImageLoading: (name: string) => void;
  clearAllLoading: () => void;

  /**
   * Attachments go this way, too, when another page's composer is to have them: the one that closes
   * empties the store.
   */
  setMessageToSend: (
    text: string,
    target?: MessageTarget,
    attachments?: ComposerAttachments,
  ) => void;
  clearMessageToSend: () => void;
  restoreMessageToInputIfEmpty: (text: string) => void;
  /** Also when the user has typed on: nothing else keeps it. */
  restoreMessageToInput: (
    text: string,
    conversationId?: string | null,
    attachments?: ComposerAttachments,
  ) => void;
  clearMessageRestoreIfEmpty: () => void;
  setSubmittedMessage: (message: string | null) => void;
  setShouldHideSuggestions: (shouldHide: boolean) => void;
};

/**
 * The store is given these very arrays when it is cleared. A push into one would fill the empty
 * state for good, so changes have to build new arrays.
 */
const NO_LOADING = { loadingFiles: [], loadingImages: [] };
const NO_ATTACHMENTS = {
  ...NO_LOADING,
  images: [],
  files: [],
  imagesMarkedUploadAsFile: [],
  pastedImageNames: [],
};

/**
 * A name stays where it first stood: a, b with b, c added gives a, b, c.
 */
const withNames = (names: readonly string[], added: readonly string[]) => [
  ...new Set([...names, ...added]),
];
/**
 * Undefined matches no name, so removing by an index without an image leaves the list as it was.
 */
const withoutName = (names: readonly string[], removed: string | undefined) =>
  names.filter((name) => name !== removed);

/** Files are told apart by their names, and what comes back may meet others of the same name. */
function joinAttachments(
  { images, files, imagesMarkedUploadAsFile }: ComposerAttachments,
  added: ComposerAttachments,
): ComposerAttachments {
  const attached = [...images, ...files];
  // Compares the objects, not the names. Restoring a file that is still attached adds nothing,
  // while another file of the same name is kept and renamed.
  const isNew = (file: File) => !attached.includes(file);
  const newImages = added.images.filter(isNew);
  // Images and files go in as one list, so that an image and a file can't end up with the same
  // name either. The result must keep length and order, as it is cut apart again by the number of
  // new images: with 2 images and 1 file, items 0 and 1 are images and 2 is the file.
  const renamed = makeNamesUnique(
    [...newImages, ...added.files.filter(isNew)],
    attached.map(({ name }) => name),
  );
  const renamedImages = renamed.slice(0, newImages.length);
  // The marks that come along hold the names from before the renaming, so the old name at the same
  // index is looked up, and the new name is what gets marked.
  const isMarked = (_: File, index: number) =>
    added.imagesMarkedUploadAsFile.includes(newImages[index]?.name ?? "");
  return {
    images: [...images, ...renamedImages],
    files: [...files, ...renamed.slice(newImages.length)],
    imagesMarkedUploadAsFile: withNames(
      imagesMarkedUploadAsFile,
      renamedImages.filter(isMarked).map(({ name }) => name),
    ),
  };
}

export const createComposerSlice = (set: SetSlice<ComposerSlice>): ComposerSlice => ({
  ...NO_ATTACHMENTS,
  messageToSend: null,
  messageRestoreIfEmpty: null,
  submittedMessage: null,
  shouldHideSuggestions: false,

  addImages: (added) => set(({ images }) => ({ images: [...images, ...added] })),
  addFiles: (added) => set(({ files }) => ({ files: [...files, ...added] })),
  // The whole state goes in as the present attachments. Pasted and loading names aren't in the
  // result and so stay.
  addAttachments: (added) => set((attachments) => joinAttachments(attachments, added)),
  removeImage: (index) =>
    set(({ images, imagesMarkedUploadAsFile, pastedImageNames }) => ({
      images: images.filter((_, position) => position !== index),
      imagesMarkedUploadAsFile: withoutName(imagesMarkedUploadAsFile, images[index]?.name),
      pastedImageNames: withoutName(pastedImageNames, images[index]?.name),
    })),
  removeFile: (index) =>
    set(({ files }) => ({ files: files.filter((_, position) => position !== index) })),
  toggleImageUploadAsFile: (name) =>
    set(({ imagesMarkedUploadAsFile: names }) => ({
      imagesMarkedUploadAsFile: names.includes(name) ? withoutName(names, name) : [...names, name],
    })),
  markImagesAsPasted: (names) =>
    set(({ pastedImageNames }) => ({ pastedImageNames: withNames(pastedImageNames, names) })),
  clearImages: () => set({ images: [] }),
  clearFiles: () => set({ files: [] }),
  // Takes the loading names along as well, which clearImages and clearFiles leave alone.
  clearAllFiles: () => set(NO_ATTACHMENTS),
  addFileLoading: (name) =>
    set(({ loadingFiles }) => ({ loadingFiles: withNames(loadingFiles, [name]) })),
  addImageLoading: (name) =>
    set(({ loadingImages }) => ({ loadingImages: withNames(loadingImages, [name]) })),
  removeFileLoading: (name) =>
    set(({ loadingFiles }) => ({ loadingFiles: withoutName(loadingFiles, name) })),
  removeImageLoading: (name) =>
    set(({ loadingImages }) => ({ loadingImages: withoutName(loadingImages, name) })),
  clearAllLoading: () => set(NO_LOADING),

  setMessageToSend: (text, target = "conversation", attachments) =>
    set({ messageToSend: { text, target, attachments, timestamp: Date.now() } }),
  clearMessageToSend: () => set({ messageToSend: null }),
  restoreMessageToInputIfEmpty: (text) =>
    set({ messageRestoreIfEmpty: { text, timestamp: Date.now() } }),
  restoreMessageToInput: (text, conversationId, attachments) =>
    set({
      messageRestoreIfEmpty: {
        text,
        conversationId,
        attachments,
        timestamp: Date.now(),
        isKept: true,
      },
    }),
  clearMessageRestoreIfEmpty: () => set({ messageRestoreIfEmpty: null }),
  setSubmittedMessage: (submittedMessage) => set({ submittedMessage }),
  // Zustand wakes nobody when it gets the same state back, so repeating a value costs no render.
  setShouldHideSuggestions: (shouldHideSuggestions) =>
    set((state) =>
      state.shouldHideSuggestions === shouldHideSuggestions ? state : { shouldHideSuggestions },
    ),
});
