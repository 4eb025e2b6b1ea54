import {
  addModelRouterRoute,
  getConversationMcpConfig,
  getConversationSecretRefs,
  getModelRouter,
  listConversationLlmProfiles,
  saveConversationLlmProfile,
  switchAcpEffort,
  switchAcpModel,
  switchProfile,
} from "./configure-conversation.ts";
import { getVSCodeEditorToken, getVSCodeStatus, getVSCodeUrl } from "./conversation-editor.ts";
import { downloadConversation, getHooks, readConversationFile } from "./conversation-files.ts";
import { createConversation, getStartTask } from "./create-conversation.ts";
import { createConversationDeletionScope, deleteConversation } from "./delete-conversation.ts";
import { forkConversation, getEventParentId } from "./fork-conversation.ts";
import {
  createLocalPlanningConversation,
  getLocalPlanningConversationIds,
} from "./planning-conversations.ts";
import {
  batchGetAppConversations,
  resolveConversationWorkingDir,
  searchConversations,
} from "./read-conversations.ts";
import {
  answerAskUser,
  condenseConversation,
  getRuntimeConversation,
  sendMessage,
} from "./running-conversation.ts";
import { updateConversationRepository } from "./update-conversation-repository.ts";
import {
  replaceConversationTags,
  updateConversationPublicFlag,
  updateConversationTagFlags,
  updateConversationTags,
  updateConversationTitle,
} from "./update-conversation.ts";

/** All that can be done with conversations, on whichever backend is active when it is called. */
export const AgentServerConversationService = {
  createConversation,
  getStartTask,
  createLocalPlanningConversation,
  getLocalPlanningConversationIds,

  batchGetAppConversations,
  searchConversations,
  resolveConversationWorkingDir,
  readConversationFile,
  downloadConversation,
  getHooks,

  sendMessage,
  answerAskUser,
  condenseConversation,
  getRuntimeConversation,

  switchProfile,
  listConversationLlmProfiles,
  saveConversationLlmProfile,
  getModelRouter,
  addModelRouterRoute,
  getConversationSecretRefs,
  getConversationMcpConfig,
  switchAcpModel,
  switchAcpEffort,

  updateConversationTitle,
  updateConversationTags,
  replaceConversationTags,
  updateConversationTagFlags,
  updateConversationRepository,
  updateConversationPublicFlag,
  createConversationDeletionScope,
  deleteConversation,
  forkConversation,
  getEventParentId,

  getVSCodeUrl,
  getVSCodeEditorToken,
  getVSCodeStatus,
};
