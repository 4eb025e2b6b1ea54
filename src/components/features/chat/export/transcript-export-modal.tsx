export type TranscriptExportProps = { onClose: () => void };

/** Saves the open conversation as a document. */
export function TranscriptExportModal(_props: TranscriptExportProps) {
  return null;
}
