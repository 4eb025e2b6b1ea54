import { readFile } from "node:fs/promises";
import { expect, test } from "vitest";
import { openTestConversation } from "#/api/conversation-service/open-test-conversation.ts";
import { resolveConversationWorkingDir } from "#/api/conversation-service/read-conversations.ts";
import { sendMessageWithAttachments } from "./send-message-with-attachments.ts";

const file = (name: string) => new File([name], name);

test("the agent gets the files before the message that names them", async () => {
  const { id, received } = await openTestConversation();
  const message = {
    conversationId: id,
    content: "Look",
    images: [file("a.png")],
    files: [file("a.txt"), file("..")],
    imagesMarkedUploadAsFile: ["a.png"],
  };
  await expect(sendMessageWithAttachments({ ...message, mustHaveAll: true })).rejects.toThrow(
    "Invalid file name",
  );
  const countMessages = () => received.filter(({ line }) => line.endsWith("/events")).length;
  expect(countMessages()).toBe(0);

  const sent = await sendMessageWithAttachments(message);
  expect(sent).toMatchObject({ text: "Look", imageUrls: [], fileUrls: ["a.txt", "a.png"] });
  expect(sent.content).toMatch(/^Look\n\n.+: a\.txt\n\na\.png$/);
  expect(countMessages()).toBe(1);
  expect(received.at(-1)?.body).toContain(JSON.stringify([{ type: "text", text: sent.content }]));
  const directory = await resolveConversationWorkingDir(id);
  expect(await readFile(`${directory}/a.png`, "utf8")).toBe("a.png");

  await expect(
    sendMessageWithAttachments({ ...message, content: "", images: [], files: [file(".")] }),
  ).rejects.toThrow("Invalid file name");
});
