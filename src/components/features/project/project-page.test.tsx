// @vitest-environment jsdom
import { screen, within } from "@testing-library/react";
import { userEvent } from "@testing-library/user-event";
import { ProjectsClient, SettingsClient } from "@velquin/agent-server-client";
import { expect, test, vi } from "vitest";
import {
  setActiveBackendSelection,
  setRegisteredBackends,
} from "#/api/backend-registry/active-backend-store.ts";
import { openTestAgentServer } from "#/api/open-test-agent-server.ts";
import { renderTestElement } from "#/contexts/render-test-hook.tsx";
import { I18nKey } from "#/i18n/declaration.ts";
import { ProjectPage } from "./project-page.tsx";

/**
 * Registers the test server as the sole backend and makes it the active one, so that components
 * rendered later talk to it. The "projects" feature has to be switched on before the render too,
 * or the page would end at its notice that projects are off. The caller gets the server's own
 * helpers along with a client and a fresh project named "Release".
 */
async function openProject() {
  const server = await openTestAgentServer();
  const { backend } = server;
  setRegisteredBackends(() => [backend]);
  setActiveBackendSelection({ backendId: backend.id, orgId: null });
  await new SettingsClient(backend).updateExperimentalFeature("projects", true);
  const projects = new ProjectsClient(backend);
  const project = await projects.createProject({ name: "Release" });
  return { ...server, projects, project };
}

test("the board tells what waits for the user, and takes his word that a thing is done", async () => {
  const { project, setFaults, getRequests } = await openProject();
  const path = `/api/projects/${project.id}/conversations`;
  // The id doubles as the title, so the assertions below can name a card by its id. Each member
  // carries the same pull request, number 7.
  const member = (id: string, attention: string, execution_status = "finished") => ({
    conversation_id: id,
    title: id,
    attention,
    execution_status,
    pull_requests: [{ owner: "acme", repo: "app", number: 7 }],
    updated_at: project.updated_at,
  });
  // One conversation for each case: a finished one that is idle, a running one, one with a
  // question, and one whose attention is a word the page doesn't know.
  const conversations = [
    member("ready", "idle"),
    member("busy", "working", "running"),
    { ...member("curious", "asking"), ask: "Which day?" },
    member("strange", "dreaming"),
  ];
  // Set before the render, so that the board's first request already gets these answers instead of
  // the new project's empty list.
  await setFaults(
    { method: "GET", path, status: 200, body: { coordinator: null, conversations } },
    {
      method: "GET",
      path: "/api/git/repositories/acme/app/pull-requests/7",
      status: 200,
      body: { state: "open", draft: false, checks: "none" },
    },
  );
  renderTestElement(<ProjectPage projectId={project.id} />);

  // Reads a column from top to bottom, so the order of the cards is checked as well. A missing
  // column throws, which the wait below takes as a reason to try again, while an empty one gives
  // [].
  const titlesIn = (group: string) =>
    within(screen.getByTestId(`board-${group}`))
      .queryAllByTestId("project-conversation-card")
      .map((card) => card.querySelector("a")?.textContent);
  // Once this column is filled the others are too, since they come from the same answer, so the
  // next lines need no wait.
  await vi.waitFor(() => expect(titlesIn("needs_you")).toEqual(["ready", "curious"]));
  expect(titlesIn("working")).toEqual(["busy"]);
  // An unknown attention such as "dreaming" must not get lost: its card lands among the idle ones.
  expect(titlesIn("idle")).toEqual(["strange"]);
  // Four conversations name pull request 7, yet its number may stand on the page just once.
  expect(screen.getAllByText("#7")).toHaveLength(1);
  expect(screen.getByText("Which day?")).toBeDefined();

  // Skips "ready" and takes the second item, which relies on the order asserted above.
  const [, curious] = within(screen.getByTestId("board-needs_you")).getAllByRole("listitem");
  await userEvent.click(
    within(curious as HTMLElement).getByLabelText(I18nKey.PROJECTS$RESOLVE_NAMED),
  );
  // The click resolves before the request has surely reached the server, so its record is asked
  // until the POST for "curious" turns up.
  await vi.waitFor(async () =>
    expect(await getRequests()).toContainEqual(
      expect.objectContaining({ method: "POST", path: `${path}/curious/resolve` }),
    ),
  );
});

test("a file of a project shows as text or picture, and nothing in it becomes part of the page", async () => {
  const { backend, project } = await openProject();
  /** As a browser does it. What jsdom has for forms can't be sent. */
  const upload = (name: string, text: string) =>
    fetch(`${backend.host}/api/projects/${project.id}/artifacts`, {
      method: "POST",
      headers: {
        "X-Session-API-Key": backend.apiKey,
        "Content-Type": "multipart/form-data; boundary=end",
      },
      body: [
        "--end",
        `Content-Disposition: form-data; name="file"; filename="${name}"`,
        "",
        text,
        "--end--",
        "",
      ].join("\r\n"),
    });
  const script = `<script>document.title = "taken"</script>`;
  await upload("page.html", script);
  // The ending is in capitals to check that a picture is recognised whatever the case of its name.
  await upload("drawing.SVG", `<svg>${script}</svg>`);
  renderTestElement(<ProjectPage projectId={project.id} />);

  await userEvent.click(await screen.findByRole("button", { name: "page.html" }));
  // Equal text means that the tags are shown as characters; a parsed script element would not
  // leave its own markup in the text.
  expect((await screen.findByRole("region", { name: "page.html" })).textContent).toBe(script);
  await userEvent.click(screen.getByRole("button", { name: "drawing.SVG" }));
  // Of an address without an origin, even in a window of its own.
  expect((await screen.findByAltText("drawing.SVG")).getAttribute("src")).toMatch(/^data:image/);
  // Looks through the whole document after both files were opened, so neither the page's script
  // nor the one inside the drawing has become an element.
  expect(document.querySelector("script, iframe, svg script")).toBeNull();
});

test("a project that can't be deleted is still there to be edited, without what others change", async () => {
  const { projects, project, setFaults } = await openProject();
  // Deleting answers 500, so the steps below run in a dialog that has outlived a failed deletion.
  await setFaults({ method: "DELETE", path: `/api/projects/${project.id}`, status: 500 });
  renderTestElement(<ProjectPage projectId={project.id} />);

  await userEvent.click(await screen.findByTestId("edit-project-button"));
  await userEvent.click(screen.getByTestId("delete-project-button"));
  await userEvent.click(screen.getByTestId("confirm-button"));
  const name = await screen.findByTestId("project-name-input");
  await userEvent.clear(name);
  // A name of blanks alone counts as empty, so saving is barred.
  await userEvent.type(name, "  ");
  expect(screen.getByTestId("save-project-button")).toHaveProperty("disabled", true);
  // Typed after the two blanks, this makes "  Release 2 ", and the name expected at the end has
  // lost the blanks on both sides.
  await userEvent.type(name, "Release 2 ");
  // Changes the description behind the open dialog, which still holds the old one. If saving sent
  // every field, this text would be overwritten.
  await projects.updateProject(project.id, { description: "From another window" });
  await userEvent.click(screen.getByTestId("save-project-button"));
  await vi.waitFor(() => expect(screen.queryByTestId("edit-project-modal")).toBeNull());
  expect(await projects.getProject(project.id)).toMatchObject({
    name: "Release 2",
    description: "From another window",
  });
});
