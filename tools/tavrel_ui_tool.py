"""Lets conversations from before client tools load: they name this module for their UI tool.

The agent server imports it at start-up, before it reads any conversation.
"""

from typing import Annotated, Literal

from velquin.sdk.tool import (
    Action,
    FinishTool,
    Observation,
    Tool,
    ToolAnnotations,
    ToolExecutor,
    is_tool_registered,
    register_tool,
)

GUIDE = """\
The user works with you in Agent Tavrel: a chat panel on the left and a panel with tabs on the right \
(files, terminal, browser, vscode, planner, tasklist). This tool drives the panel on the right.

The user does not see the files you write, terminal output or the browser unless you switch the panel \
to the right tab. Call this tool every time you finish work that the user should look at.

Choose the call by what you did last; the first that fits wins:
- One file written or changed, of any language or size: command "navigate_to_file" with the file's \
workspace-relative path.
- Something that can be previewed (HTML page, image, SVG, PDF, Markdown report): "show_preview" with \
that file.
- Several files in one logical step: "open_tab" with tab "files". It shows a diff when the workspace \
has uncommitted changes.
- A long-running terminal command, or output worth inspecting: "open_tab" with tab "terminal".
- A page that you browsed and the user should see: first get the browser's state with a screenshot \
after your last browser action, then "open_tab" with tab "browser". Navigating alone updates only the \
address, and the tab would show no screenshot.

Call tavrel_ui before you write the chat summary of the change. One call for each logical step; do not \
repeat it for the same file or tab in one turn."""


class TavrelUIAction(Action):
    command: Annotated[
        Literal["navigate_to_file", "open_tab", "show_preview"],
        "UI command to dispatch.",
    ]
    path: Annotated[
        str | None,
        "Workspace-relative file path. Required for navigate_to_file and show_preview; "
        "ignored otherwise.",
    ] = None
    tab: Annotated[
        Literal["files", "browser", "vscode", "terminal", "planner", "tasklist"] | None,
        "Tab to open. Required for open_tab; ignored otherwise. "
        "One of files, browser, vscode, terminal, planner, tasklist.",
    ] = None


class TavrelUIObservation(Observation):
    pass


class TavrelUIExecutor(ToolExecutor):
    """The page follows the event stream and does the work; the agent only needs an answer."""

    def __call__(self, action: TavrelUIAction) -> TavrelUIObservation:
        return TavrelUIObservation(
            text=f"UI command '{action.command}' dispatched to the Agent Tavrel frontend."
        )


class TavrelUITool(Tool):
    description = GUIDE
    annotations = ToolAnnotations(
        read_only_hint=True,
        destructive_hint=False,
        idempotent_hint=True,
        open_world_hint=False,
    )
    action_type = TavrelUIAction
    observation_type = TavrelUIObservation
    user_selectable = False
    executor = TavrelUIExecutor()


register_tool("tavrel_ui", TavrelUITool)

# Agents of automation runs advertise the finish tool under its class name.
if not is_tool_registered("FinishTool"):
    register_tool("FinishTool", FinishTool)
