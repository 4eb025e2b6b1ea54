/*
 * Shows a notice in place of a file that can't be displayed, naming the Office program for known
 * extensions and falling back to a general text.
 */
import { FileX } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getFileExtension } from "#/api/workspace-files/file-kind.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { VELQUIN_I18N_NAMESPACE } from "#/i18n/index.ts";
import { getOwn } from "#/utils/data/get-own.ts";
import { ConversationTabEmptyState } from "../conversation-tab-empty-state.tsx";

/**
 * Keys are lower case without a dot, so the extension must come in that form: "docx" finds "Word",
 * ".docx" would find nothing.
 */
const OFFICE_DOCUMENT_TYPES: Readonly<Record<string, string>> = {
  pptx: "PowerPoint",
  ppt: "PowerPoint",
  docx: "Word",
  doc: "Word",
  xlsx: "Excel",
  xls: "Excel",
};

export function UnsupportedFilePreview({ path }: { path: string }) {
  const { t } = useTranslation(VELQUIN_I18N_NAMESPACE);
  const type = getOwn(OFFICE_DOCUMENT_TYPES, getFileExtension(path));
  return (
    <ConversationTabEmptyState icon={<FileX />}>
      {type ? t(I18nKey.FILES$UNSUPPORTED_DOCUMENT, { type }) : t(I18nKey.FILES$BINARY_FALLBACK)}
    </ConversationTabEmptyState>
  );
}
