/*
 * Collects files from the file dialog, a drop or a paste and passes them to the one callback,
 * takeFiles, unless there are none. Pastes arrive as an event on the document, so the text field
 * needs no reference to the composer that takes them.
 */
import {
  type ChangeEvent,
  type DragEvent,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from "react";

export type TakeFiles = (files: File[]) => void;

/** Dispatched on the document by whoever receives pasted files. */
const PASTE_FILES_EVENT = "pasteFiles";

export function announcePastedFiles(files: File[]): void {
  document.dispatchEvent(new CustomEvent(PASTE_FILES_EVENT, { detail: { files } }));
}

/** The ways in which files reach a composer: chosen, dropped or pasted. */
export function useComposerFileDrop(takeFiles: TakeFiles | undefined, disabled: boolean) {
  const fileInputRef = useRef<HTMLInputElement>(null);
  const [isDragOver, setIsDragOver] = useState(false);
  // Sees the latest takeFiles, so the listener below can be added once and stay.
  const take = useEffectEvent((files: File[]) => {
    if (files.length > 0) takeFiles?.(files);
  });

  useEffect(() => {
    const onPasteFiles = (event: Event) => {
      if (event instanceof CustomEvent) take(event.detail.files);
    };
    document.addEventListener(PASTE_FILES_EVENT, onPasteFiles);
    return () => document.removeEventListener(PASTE_FILES_EVENT, onPasteFiles);
  }, []);

  const takeList = (files: FileList | null) => {
    // Copied into an array, which keeps its files when forgetChosenFiles clears the input.
    if (files?.length) takeFiles?.([...files]);
  };
  return {
    fileInputRef,
    isDragOver,
    chooseFiles: () => fileInputRef.current?.click(),
    /** So that the same file can be chosen again. */
    forgetChosenFiles() {
      if (fileInputRef.current) fileInputRef.current.value = "";
    },
    handleFileInputChange: ({ currentTarget }: ChangeEvent<HTMLInputElement>) =>
      takeList(currentTarget.files),
    dropTarget: disabled
      ? {}
      : {
          onDragOver(event: DragEvent) {
            // Without this the browser doesn't allow a drop here.
            event.preventDefault();
            setIsDragOver(true);
          },
          onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
            // Passing onto a child also fires a leave event, with a relatedTarget inside the box;
            // the overlay then stays.
            const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
            if (!isInside) setIsDragOver(false);
          },
          onDrop(event: DragEvent) {
            event.preventDefault();
            // No leave event follows a drop, so the overlay is taken down here.
            setIsDragOver(false);
            takeList(event.dataTransfer.files);
          },
        },
  };
}
