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

/** Text that is dragged belongs to the text box, which takes it by itself. */
const hasFiles = ({ dataTransfer }: DragEvent): boolean => dataTransfer.types.includes("Files");

/** The ways in which files reach a composer: chosen, dropped or pasted. */
export function useComposerFileDrop(takeFiles: TakeFiles | undefined, disabled: boolean) {
  const fileInputRef = useRef<HTMLInputElement>(null);
  const [isDragOver, setIsDragOver] = useState(false);
  const take = (files: File[]) => {
    if (files.length > 0) takeFiles?.(files);
  };
  const takePasted = useEffectEvent(take);

  useEffect(() => {
    const onPasteFiles = (event: Event) => {
      if (event instanceof CustomEvent) takePasted(event.detail.files);
    };
    document.addEventListener(PASTE_FILES_EVENT, onPasteFiles);
    return () => document.removeEventListener(PASTE_FILES_EVENT, onPasteFiles);
  }, []);

  return {
    fileInputRef,
    isDragOver,
    chooseFiles: () => fileInputRef.current?.click(),
    handleFileInputChange: ({ currentTarget }: ChangeEvent<HTMLInputElement>) => {
      take([...(currentTarget.files ?? [])]);
      // So that the same file can be chosen again.
      currentTarget.value = "";
    },
    dropTarget: {
      onDragOver(event: DragEvent) {
        if (!hasFiles(event)) return;
        // Unhandled, the browser would open the file in place of the page.
        event.preventDefault();
        if (disabled) event.dataTransfer.dropEffect = "none";
        else setIsDragOver(true);
      },
      onDragLeave({ currentTarget, relatedTarget }: DragEvent) {
        const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
        if (!isInside) setIsDragOver(false);
      },
      onDrop(event: DragEvent) {
        if (!hasFiles(event)) return;
        event.preventDefault();
        setIsDragOver(false);
        if (!disabled) take([...event.dataTransfer.files]);
      },
    },
  };
}
