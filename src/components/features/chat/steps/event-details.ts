/*
 * Turns the actions of an agent and the observations that answer them into Markdown details. Two
 * functions choose the format by the kind of the event; task lists, searches and model switches
 * have helpers of their own, and the task helper serves both sides. Fields are read through
 * tolerant readers, since a record may lack them. An empty string means that there is nothing to
 * show, and a kind without a case shows the whole event as JSON.
 */
import type { ActionEvent, ObservationEvent, ToolRecord } from "@velquin/agent-server-client";
import { TAVREL_UI_CLIENT_TOOL_NAME } from "#/constants/tavrel-ui.ts";
import { I18nKey } from "#/i18n/declaration.ts";
import { i18n } from "#/i18n/index.ts";
import {
  cutDetailsText,
  fenceCodeBlock,
  formatEventJson,
  getSecurityRiskKey,
  inlineCodeSpan,
  isWorthWarning,
  stringifyDetailValue,
} from "./details-text.ts";
import { readTasks } from "#/utils/conversations/task-list.ts";
import { cutText, joinTextParts, readText } from "#/utils/conversations/tool-record.ts";
import { stripAnsi } from "#/utils/data/strip-ansi.ts";

// Exported transcripts hold these texts as well: their wording is English and does not change.

const TYPED_TEXT_LENGTH = 50;
/**
 * Passed where the cut should be marked in these words; the other calls leave the mark to cutText.
 */
const TRUNCATED = "...(truncated)";

const TASK_MARKS: ReadonlyMap<string, string> = new Map([
  ["todo", "⏳"],
  ["in_progress", "🔄"],
  ["done", "✅"],
]);

/**
 * Drops false, undefined and empty strings, so callers can write a condition and its line as one
 * expression.
 */
const joinLines = (...lines: unknown[]) => lines.filter(Boolean).join("\n");

/** A line that is left out when there is no value. */
function labelCode(label: string, value: unknown): string {
  // An empty text is returned as it is, and joinLines then leaves the line out.
  const text = readText(value);
  return text && `**${label}:** ${inlineCodeSpan(text)}`;
}

function formatTaskTracker(record: ToolRecord): string {
  const command = `**Command:** ${inlineCodeSpan(readText(record.command))}`;
  const tasks = readTasks(record);
  if (tasks.length === 0) {
    // Only a plan says that its list is empty; another command without tasks shows just itself.
    return record.command === "plan" ? `${command}\n\n**Task List:** Empty` : command;
  }
  const lines = tasks.map(({ title, status, notes }, index) => {
    const mark = TASK_MARKS.get(status) ?? "❓";
    // So "in_progress" reads "IN PROGRESS". A status outside the map keeps its name and gets the
    // question mark.
    const label = status.toUpperCase().replace("_", " ");
    const line = `${index + 1}. ${mark} **[${label}]** ${title}`;
    return notes ? `${line}\n   *Notes: ${notes}*` : line;
  });
  const count = `${tasks.length} ${tasks.length === 1 ? "item" : "items"}`;
  return `${command}\n\n**Task List (${count}):**\n${lines.join("\n")}`;
}

/**
 * Describes what is about to be done, from the call alone and without its result.
 */
export function getActionDetailsText(event: ActionEvent): string {
  const { action, security_risk } = event;
  switch (action.kind) {
    case "FileEditorAction":
    case "StrReplaceEditorAction": {
      // Only a new file has its text shown. Other commands, and a new file without text, give an
      // empty string.
      const text = action.command === "create" && readText(action.file_text);
      return text ? `${readText(action.path)}\n${cutDetailsText(text)}` : "";
    }
    case "ExecuteBashAction":
    case "TerminalAction": {
      const command = `Command:\n${inlineCodeSpan(readText(action.command))}`;
      // A risk below medium, or an unknown one, adds nothing to the command.
      if (!isWorthWarning(security_risk)) return command;
      return `${command}\n\n${i18n.t(getSecurityRiskKey(security_risk))}`;
    }
    case "MCPToolAction":
      return `**MCP Tool Call**\n\n**Arguments:**\n${formatEventJson(action.data)}`;
    case "ThinkAction":
      return readText(action.thought);
    case "FinishAction":
      return readText(action.message).trim();
    case "TaskTrackerAction":
      return formatTaskTracker(action);
    case "BrowserNavigateAction":
      return joinLines(`Browsing ${readText(action.url)}`, action.new_tab && "**New Tab:** Yes");
    case "BrowserClickAction":
      // The index goes through a template string, so element 0 keeps its line although 0 itself is
      // falsy.
      return joinLines(
        `**Element Index:** ${stringifyDetailValue(action.index)}`,
        action.new_tab && "**New Tab:** Yes",
      );
    case "BrowserTypeAction": {
      const text = cutText(readText(action.text), TYPED_TEXT_LENGTH);
      return `**Element Index:** ${stringifyDetailValue(action.index)}\n**Text:** ${text}`;
    }
    case "BrowserGetStateAction":
      return action.include_screenshot ? "**Include Screenshot:** Yes" : "";
    case "BrowserGetContentAction": {
      // An absent value becomes NaN, and NaN > 0 is false, so the line is left out just as it is
      // for 0.
      const start = Number(action.start_from_char);
      return joinLines(
        action.extract_links && "**Extract Links:** Yes",
        start > 0 && `**Start From Character:** ${start}`,
      );
    }
    case "BrowserScrollAction":
      return `**Direction:** ${readText(action.direction)}`;
    case "BrowserGoBackAction":
    case "BrowserListTabsAction":
      // These kinds have no arguments worth a line, and without the case they would fall through
      // to the JSON of the event.
      return "";
    case "BrowserSwitchTabAction":
    case "BrowserCloseTabAction":
      return `**Tab ID:** ${stringifyDetailValue(action.tab_id)}`;
    case "GrepAction":
    case "GlobAction":
      return joinLines(
        labelCode("Pattern", action.pattern),
        labelCode("Path", action.path),
        labelCode("Include", action.include),
      );
    case "InvokeSkillAction":
      return labelCode("Skill", action.name);
    default:
      // Takes the event and not just its action, so the fields around the action show as well.
      return formatEventJson(event);
  }
}

/** What went wrong, or else the result. */
const formatOutcome = ({ is_error, content }: ToolRecord, result?: string) =>
  is_error ? `**Error:**\n${joinTextParts(content)}` : (result ?? joinTextParts(content));

/**
 * The search terms stay at the top in each case; below them stands the error, the list or a
 * sentence that nothing was found.
 */
function formatSearch(observation: ToolRecord): string {
  const isGlob = observation.kind === "GlobObservation";
  const found = isGlob ? observation.files : observation.matches;
  const results = Array.isArray(found) ? found.map(String) : [];
  // One match of a truncated search gives "1+, truncated", since the count covers only the results
  // that came along.
  const count = `${results.length}${observation.truncated ? "+, truncated" : ""}`;
  const nothing = `**Result:** No ${isGlob ? "files" : "matches"} found.`;
  const head = joinLines(
    `**Pattern:** ${inlineCodeSpan(readText(observation.pattern))}`,
    `**Search Path:** ${inlineCodeSpan(readText(observation.search_path))}`,
    !isGlob && labelCode("Include", observation.include_pattern),
  );
  const list = joinLines(
    `**${isGlob ? "Files Found" : "Matches"} (${count}):**`,
    ...results.map((result) => `- ${inlineCodeSpan(result)}`),
  );
  // An error takes the place of the list, even if results came with it.
  const outcome = formatOutcome(observation, results.length > 0 ? list : nothing);
  // Cuts head and list together, so a long list may end in the middle of an entry.
  return cutDetailsText(`${head}\n\n${outcome}`, TRUNCATED);
}

function formatModelSwitch(observation: ToolRecord): string {
  // The two kinds keep the same facts under different names: profile_name and reason in one, model
  // and chosen_class in the other.
  const isByName = observation.kind === "SwitchLLMObservation";
  const profile = readText(isByName ? observation.profile_name : observation.model);
  if (observation.is_error) {
    // Stands in only if the content has no text. The profile is named just for a switch by name.
    const failure = `Failed to switch LLM profile${isByName ? ` ${inlineCodeSpan(profile)}` : ""}.`;
    return `**Error:**\n${joinTextParts(observation.content) || failure}`;
  }
  const reason = readText(isByName ? observation.reason : observation.chosen_class);
  return joinLines(
    `**Profile:** ${inlineCodeSpan(profile)}`,
    labelCode("Active model", observation.active_model),
    reason && `**Reason:** ${reason}`,
  );
}

/**
 * Describes what came of a step. The text and the error are read up front because several kinds
 * share them.
 */
export function getObservationDetailsText(event: ObservationEvent): string {
  const { observation, tool_name } = event;
  const text = joinTextParts(observation.content);
  const error = readText(observation.error);
  switch (observation.kind) {
    case "FileEditorObservation":
    case "StrReplaceEditorObservation": {
      // An error hides the content, whatever the command was.
      if (error) return `**Error:**\n${error}`;
      const { old_content, new_content, command } = observation;
      const body = text || readText(observation.output);
      // A view, or an edit with both an old and a new content, shows as code; the rest stays plain
      // text. An empty old content counts as none.
      return (old_content && new_content) || command === "view" ? fenceCodeBlock(body) : body;
    }
    case "ExecuteBashObservation":
    case "TerminalObservation": {
      const command = readText(observation.command);
      // Colour codes go before the cut, so they don't use up its length. What is blank after that
      // gets the placeholder.
      const output =
        cutDetailsText(stripAnsi(text)).trim() || i18n.t(I18nKey.OBSERVATION$COMMAND_NO_OUTPUT);
      return (
        (command && `Command: ${inlineCodeSpan(command)}\n\n`) +
        `Output:\n${fenceCodeBlock(output, "sh")}`
      );
    }
    case "BrowserObservation": {
      const output = text || readText(observation.output);
      // The sentence remains only when there is neither an error nor output; an error wins over
      // output.
      let result = "Browser action completed successfully.";
      if (error) result = `**Error:**\n${error}`;
      else if (output) result = `**Output:**\n${output}`;
      return cutDetailsText(result, TRUNCATED);
    }
    case "MCPToolObservation": {
      const label = observation.is_error ? "Error" : "Result";
      return cutDetailsText(
        `**Tool:** ${readText(observation.tool_name)}\n\n**${label}:**\n${text}`,
      );
    }
    case "TaskTrackerObservation": {
      const result = readText(observation.content).trim();
      // The observation carries the command and the tasks itself, so the helper for the action
      // formats it too.
      return formatTaskTracker(observation) + (result && `\n\n**Result:** ${result}`);
    }
    case "ThinkObservation":
    case "TavrelUIObservation":
      return text;
    case "FinishObservation":
      return formatOutcome(observation);
    case "GlobObservation":
    case "GrepObservation":
      return formatSearch(observation);
    case "InvokeSkillObservation": {
      const skill = labelCode("Skill", observation.skill_name);
      // The skill line and its blank line appear together or not at all, and both count towards
      // the cut.
      return cutDetailsText((skill && `${skill}\n\n`) + formatOutcome(observation), TRUNCATED);
    }
    case "ClientToolObservation":
      // Only the tool with this name has its text shown; results of other client tools show as
      // JSON of the whole event.
      return tool_name === TAVREL_UI_CLIENT_TOOL_NAME ? text : formatEventJson(event);
    case "SwitchLLMObservation":
    case "ClassifyAndSwitchLLMObservation":
      return formatModelSwitch(observation);
    default:
      return formatEventJson(event);
  }
}
