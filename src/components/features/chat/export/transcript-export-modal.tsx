/** Saves the open conversation as a document. */
export function TranscriptExportModal(_props: { onClose: () => void }) {
  return null;
}
