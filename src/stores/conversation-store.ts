import { create } from "zustand";
import { devtools } from "zustand/middleware";
import {
  type ConversationMode,
  type ConversationTab,
  DEFAULT_CONVERSATION_STATE,
  getConversationState,
  setConversationState,
} from "#/utils/conversations/conversation-local-storage.ts";

type MessageTarget = "conversation" | "home";

type PanelState = {
  isRightPanelShown: boolean;
  hasRightPanelToggled: boolean;
  isOverviewPanelShown: boolean;
  /** Shown only for as long as the pointer rests on it. */
  isOverviewPanelPeeked: boolean;
  selectedTab: ConversationTab;
  /** What the commits tab is to open expanded. */
  commitsAutoExpandSection: "uncommitted" | null;
};

type ComposerState = {
  images: readonly File[];
  files: readonly File[];
  /** The names of images that the agent gets as files of its workspace. */
  imagesMarkedUploadAsFile: readonly string[];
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
  messageRestoreIfEmpty: {
    text: string;
    timestamp: number;
    isKept?: true;
    /** Where it was written, if that matters. */
    conversationId?: string | null;
  } | null;
  submittedMessage: string | null;
  shouldHideSuggestions: boolean;
};

/** What goes with a message. */
export type ComposerAttachments = Pick<
  ComposerState,
  "images" | "files" | "imagesMarkedUploadAsFile"
>;

type AgentSideState = {
  shouldShownAgentLoading: boolean;
  conversationMode: ConversationMode;
  planContent: string | null;
  /** The start task of the planning conversation while that one is being created. */
  subConversationTaskId: string | null;
  localPlanningConversationId: string | null;
};

type ConversationStoreState = PanelState & ComposerState & AgentSideState;

type ConversationStoreActions = {
  setIsRightPanelShown: (isShown: boolean) => void;
  setHasRightPanelToggled: (hasToggled: boolean) => void;
  setIsOverviewPanelShown: (isShown: boolean) => void;
  setIsOverviewPanelPeeked: (isPeeked: boolean) => void;
  setSelectedTab: (tab: ConversationTab) => void;
  setCommitsAutoExpandSection: (section: PanelState["commitsAutoExpandSection"]) => void;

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
  /** Also when the user has typed on: nothing else keeps the text. */
  restoreMessageToInput: (text: string, conversationId?: string | null) => void;
  clearMessageRestoreIfEmpty: () => void;
  setSubmittedMessage: (message: string | null) => void;
  setShouldHideSuggestions: (shouldHide: boolean) => void;

  setShouldShownAgentLoading: (isLoading: boolean) => void;
  /** Also what the conversation in the page's address opens with from now on. */
  setConversationMode: (mode: ConversationMode) => void;
  setPlanContent: (content: string | null) => void;
  setSubConversationTaskId: (taskId: string | null) => void;
  setLocalPlanningConversationId: (conversationId: string | null) => void;
  /** For when another conversation opens. */
  resetConversationState: () => void;
};

/** The store serves code outside of the routes, so the address is its only way to the id. */
function getConversationIdFromAddress(): string {
  if (typeof window === "undefined") return "";
  return /\/conversations\/([^/]+)/.exec(window.location.pathname)?.[1] ?? "";
}

const NO_LOADING = { loadingFiles: [], loadingImages: [] };
const NO_ATTACHMENTS = {
  ...NO_LOADING,
  images: [],
  files: [],
  imagesMarkedUploadAsFile: [],
  pastedImageNames: [],
};

const getFreshState = () => ({
  shouldHideSuggestions: false,
  conversationMode: getConversationState(getConversationIdFromAddress()).conversationMode,
  subConversationTaskId: null,
  localPlanningConversationId: null,
  planContent: null,
});

const withNames = (names: readonly string[], added: readonly string[]) => [
  ...new Set([...names, ...added]),
];
const withoutName = (names: readonly string[], removed: string | undefined) =>
  names.filter((name) => name !== removed);

/** How the open conversation's screen stands, and what its composer holds. */
export const useConversationStore = create<ConversationStoreState & ConversationStoreActions>()(
  devtools(
    (set) => ({
      ...NO_ATTACHMENTS,
      ...getFreshState(),
      isRightPanelShown: false,
      hasRightPanelToggled: false,
      isOverviewPanelShown: false,
      isOverviewPanelPeeked: false,
      selectedTab: DEFAULT_CONVERSATION_STATE.selectedTab,
      commitsAutoExpandSection: null,
      messageToSend: null,
      messageRestoreIfEmpty: null,
      submittedMessage: null,
      shouldShownAgentLoading: false,

      setIsRightPanelShown: (isRightPanelShown) => set({ isRightPanelShown }),
      setHasRightPanelToggled: (hasRightPanelToggled) => set({ hasRightPanelToggled }),
      setIsOverviewPanelShown: (isOverviewPanelShown) =>
        set({ isOverviewPanelShown, isOverviewPanelPeeked: false }),
      setIsOverviewPanelPeeked: (isOverviewPanelPeeked) => set({ isOverviewPanelPeeked }),
      setSelectedTab: (selectedTab) => set({ selectedTab }),
      setCommitsAutoExpandSection: (commitsAutoExpandSection) => set({ commitsAutoExpandSection }),

      addImages: (added) => set(({ images }) => ({ images: [...images, ...added] })),
      addFiles: (added) => set(({ files }) => ({ files: [...files, ...added] })),
      addAttachments: ({ images, files, imagesMarkedUploadAsFile: marked }) =>
        set((state) => ({
          images: [...state.images, ...images],
          files: [...state.files, ...files],
          imagesMarkedUploadAsFile: withNames(state.imagesMarkedUploadAsFile, marked),
        })),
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
          imagesMarkedUploadAsFile: names.includes(name)
            ? withoutName(names, name)
            : [...names, name],
        })),
      markImagesAsPasted: (names) =>
        set(({ pastedImageNames }) => ({ pastedImageNames: withNames(pastedImageNames, names) })),
      clearImages: () => set({ images: [] }),
      clearFiles: () => set({ files: [] }),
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
      restoreMessageToInput: (text, conversationId) =>
        set({
          messageRestoreIfEmpty: { text, conversationId, timestamp: Date.now(), isKept: true },
        }),
      clearMessageRestoreIfEmpty: () => set({ messageRestoreIfEmpty: null }),
      setSubmittedMessage: (submittedMessage) => set({ submittedMessage }),
      setShouldHideSuggestions: (shouldHideSuggestions) =>
        set((state) =>
          state.shouldHideSuggestions === shouldHideSuggestions ? state : { shouldHideSuggestions },
        ),

      setShouldShownAgentLoading: (shouldShownAgentLoading) => set({ shouldShownAgentLoading }),
      setConversationMode: (conversationMode) => {
        setConversationState(getConversationIdFromAddress(), { conversationMode });
        set({ conversationMode });
      },
      setPlanContent: (planContent) => set({ planContent }),
      setSubConversationTaskId: (subConversationTaskId) => set({ subConversationTaskId }),
      setLocalPlanningConversationId: (localPlanningConversationId) =>
        set({ localPlanningConversationId }),
      resetConversationState: () => set(getFreshState()),
    }),
    { name: "conversation-store" },
  ),
);
