import { ProjectsClient } from "@velquin/agent-server-client";

type Access = { host: string; apiKey: string };
/** The contents that each file may have: the one that was confirmed, and one that was under way. */
type Expected = Map<string, string[]>;

/** Changes projects until the server is gone, and checks afterwards that nothing confirmed is lost. */
export function openProjectChanges() {
  const projects = new Map<string, Expected>();
  let count = 0;

  return {
    async change(access: Access): Promise<void> {
      const client = new ProjectsClient(access);
      try {
        const { id } = await client.createProject({
          name: "Crash",
          coordinator: {
            working_dir: "work",
            title: "Crash",
            confirmation_policy: { kind: "NeverConfirm" },
            max_iterations: 1,
          },
        });
        const files: Expected = new Map();
        projects.set(id, files);
        for (;;) {
          const name = `${count % 3}.txt`;
          const content = String((count += 1)).repeat(1000);
          files.set(name, [...(files.get(name) ?? [""]), content]);
          await client.uploadArtifact(id, new File([content], name));
          files.set(name, [content]);
        }
      } catch {
        // Killed, as it should be.
      }
    },

    /** Gives the number of projects. */
    async check(access: Access): Promise<number> {
      const client = new ProjectsClient(access);
      for (const [id, files] of projects) {
        const { coordinator } = await client.listConversations(id);
        if (!coordinator) throw new Error(`The project ${id} has lost its coordinator.`);
        const names = (await client.listArtifacts(id)).map(({ name }) => name);
        for (const [name, contents] of files) {
          const content = names.includes(name) ? await client.readArtifactText(id, name) : "";
          if (!contents.includes(content)) throw new Error(`${name} of the project ${id} is lost.`);
          files.set(name, [content]);
        }
      }
      return projects.size;
    },
  };
}
