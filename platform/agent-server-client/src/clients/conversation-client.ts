/*
 * Turns operations on conversations into requests below `/api/conversations`, from creating and
 * searching to running, answering, forking and switching models. Each method sends at most one
 * request and passes the answer on as it comes. The client remembers nothing about a conversation,
 * so the caller hands in the id on each call. Ids go through `path`, which keeps "a/b" a single
 * segment, `a%2Fb`. Where arguments are in camel case, the method itself renames them to the snake
 * case fields of the body.
 */
import { path } from "../http/path.ts";
import { ResourceClient } from "../http/resource-client.ts";
import type {
  ConversationInfo,
  ConversationPage,
  ConversationSortOrder,
  Secret,
  StartConversationRequest,
  StartPlanningRequest,
  UserMessage,
} from "../records/conversation.ts";
import type { AskUserAnswerEvent, ConversationEvent, ReactionEvent } from "../records/event.ts";
import type { ModelRouter } from "../records/model-routing.ts";

export class ConversationClient extends ResourceClient {
  /**
   * Both kinds of request go to the same route with the body unchanged, so the server has to tell
   * them apart by their fields.
   */
  async createConversation(request: StartConversationRequest | StartPlanningRequest) {
    return this.http.post<ConversationInfo>("/api/conversations", request);
  }

  /** In the order of the ids, with null for an unknown one. */
  async getConversations(ids: string[]): Promise<(ConversationInfo | null)[]> {
    // A request without ids would bring every conversation there is.
    if (ids.length === 0) return [];
    // The key is repeated for each id: "a" and "b&c" give `?ids=a&ids=b%26c`.
    return this.http.get("/api/conversations", { params: { ids } });
  }

  async searchConversations(params: {
    limit?: number;
    page_id?: string;
    sort_order?: ConversationSortOrder;
  }) {
    // Undefined parameters leave no trace in the query: a limit of 20 without a page id gives
    // `limit=20` and no `page_id`.
    return this.http.get<ConversationPage>("/api/conversations/search", { params });
  }

  async getConversation(id: string) {
    return this.http.get<ConversationInfo>(path`/api/conversations/${id}`);
  }

  /** The tags replace all that the conversation had. */
  async updateConversation(
    id: string,
    changes: { title: string } | { tags: Record<string, string> },
  ): Promise<void> {
    return this.http.patch(path`/api/conversations/${id}`, changes);
  }

  async deleteConversation(id: string): Promise<void> {
    return this.http.delete(path`/api/conversations/${id}`);
  }

  /**
   * Leaving `run` out differs from passing false: undefined is dropped from the JSON body, while
   * false is sent.
   */
  async sendEvent(
    id: string,
    message: Pick<UserMessage, "role" | "content">,
    { run }: { run?: boolean } = {},
  ): Promise<void> {
    // `run` stands after the spread, so a field of that name in the message can't override the
    // argument.
    return this.http.post(path`/api/conversations/${id}/events`, { ...message, run });
  }

  /** Unlike the search, this tells the event's `parent_id`. */
  async getEvent(id: string, eventId: string) {
    return this.http.get<ConversationEvent>(path`/api/conversations/${id}/events/${eventId}`);
  }

  async getEventCount(id: string) {
    return this.http.get<number>(path`/api/conversations/${id}/events/count`);
  }

  /** With the id of the action that the user has seen, the answer counts for no other one. */
  async respondToConfirmation(
    id: string,
    decision: { accept: boolean; action_id?: string },
  ): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/confirmation`, decision);
  }

  async runConversation(id: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/run`);
  }

  async interruptConversation(id: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/interrupt`);
  }

  /** Leaves the run and the history alone. */
  async askAgent(id: string, question: string) {
    return this.http.post<{ response: string }>(path`/api/conversations/${id}/ask_agent`, {
      question,
    });
  }

  /**
   * The goal is sent as it is, which is why `max_iterations` already has the server's spelling.
   */
  async startGoal(id: string, goal: { objective: string; max_iterations?: number }): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/goal`, goal);
  }

  async stopGoal(id: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/goal/stop`);
  }

  async resumeGoal(id: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/goal/resume`);
  }

  async updateSecrets(id: string, request: { secrets: Record<string, Secret> }): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/secrets`, request);
  }

  /**
   * An option index of 0 is a real answer and is sent as `option_index: 0`. Whichever of the two
   * fields is undefined drops out of the body.
   */
  async answerAskUser(id: string, askId: string, answer: { optionIndex?: number; text?: string }) {
    return this.http.post<AskUserAnswerEvent>(
      path`/api/conversations/${id}/ask_user/${askId}/answer`,
      { option_index: answer.optionIndex, text: answer.text },
    );
  }

  /**
   * Both values of `removed` use the same POST; there is no separate call with DELETE.
   */
  async react(
    id: string,
    emoji: string,
    { targetEventId, removed }: { targetEventId: string; removed: boolean },
  ) {
    return this.http.post<ReactionEvent>(path`/api/conversations/${id}/reactions`, {
      emoji,
      target_event_id: targetEventId,
      removed,
    });
  }

  async condenseConversation(id: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/condense`);
  }

  /** The new conversation has the history up to and including that event. */
  async forkConversation(id: string, request: { from_event_id: string; title?: string }) {
    return this.http.post<ConversationInfo>(path`/api/conversations/${id}/fork`, request);
  }

  async getModelRouter(id: string) {
    return this.http.get<ModelRouter>(path`/api/conversations/${id}/model_router`);
  }

  /**
   * The profile is named, not embedded: its name goes out as `profile_name`, next to the route's
   * name.
   */
  async addModelRouterRoute(id: string, routeName: string, llmProfileName: string) {
    return this.http.post<ModelRouter>(path`/api/conversations/${id}/model_router/routes`, {
      route_name: routeName,
      profile_name: llmProfileName,
    });
  }

  /**
   * Fixes the mode to "manual" along with the route, so "fast" sends a selection with mode
   * "manual" and `manual_route_name` "fast".
   */
  async switchModelRouter(id: string, routeName: string) {
    return this.http.patch<ModelRouter>(path`/api/conversations/${id}/model_router`, {
      selection: { mode: "manual", manual_route_name: routeName },
    });
  }

  async switchAcpModel(id: string, model: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/switch_acp_model`, { model });
  }

  async switchAcpEffort(id: string, effort: string): Promise<void> {
    return this.http.post(path`/api/conversations/${id}/switch_acp_effort`, { effort });
  }
}
