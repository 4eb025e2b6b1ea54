/*
 * Uploads files to a test conversation and compares the chosen names, the contents on disk and the
 * number of requests.
 */
import { readFile, writeFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { openTestConversation } from "./conversation-service/open-test-conversation.ts";
import { resolveConversationWorkingDir } from "./conversation-service/read-conversations.ts";
import { uploadFilesToConversationWorkspace } from "./upload-files.ts";

const file = (name: string, text = name) => new File([text], name);

test("every file arrives under a name of its own, inside the workspace", async () => {
  const { id, received } = await openTestConversation();
  const directory = await resolveConversationWorkingDir(id);
  // Differs from the uploaded `log` in case only, which still counts as taken: the upload becomes
  // `log-2` and this file keeps its text.
  await writeFile(`${directory}/Log`, "of the project");
  const result = await uploadFilesToConversationWorkspace(id, [
    file("notes.txt", "first"),
    file("../../Notes.txt", "second"),
    file(".."),
    file("c:\\temp\\log"),
    file("a/.", "none"),
    file("notes.txt", "third"),
  ]);
  expect(result).toEqual({
    uploaded_files: ["notes.txt", "Notes-2.txt", "log-2", "notes-3.txt"],
    skipped_files: [
      { name: "..", reason: "Invalid file name" },
      { name: "a/.", reason: "Invalid file name" },
    ],
  });
  const texts = ["notes.txt", "Notes-2.txt", "notes-3.txt", "Log"].map((name) =>
    readFile(`${directory}/${name}`, "utf8"),
  );
  expect(await Promise.all(texts)).toEqual(["first", "second", "third", "of the project"]);
  // Six files but four requests: the two with invalid names are never sent.
  expect(received.filter(({ line }) => line.startsWith("POST /api/file/upload"))).toHaveLength(4);

  const again = () => uploadFilesToConversationWorkspace(id, [file("log")]);
  // Both calls may list the folder before either has written to it. `Log` and `log-2` are taken,
  // so they must share out 3 and 4, in whichever order, hence the sorting below.
  const both = await Promise.all([again(), again()]);
  const names = both.flatMap(({ uploaded_files }) => uploaded_files);
  expect(names.toSorted()).toEqual(["log-3", "log-4"]);
});
