import { exitStatusOf, reasonOf, runTool } from "./run-tool.ts";

/** Has no spaces, which the tool of macOS would want quoted. */
const SERVICE = "velquin-agent-tavrel";

export const MACOS_TOOL = "/usr/bin/security";
export const LINUX_TOOL = "secret-tool";

const MACOS_NOT_FOUND = 44;

const toBase64 = (value: string) => Buffer.from(value).toString("base64");
const fromBase64 = (text: string) => Buffer.from(text.trim(), "base64").toString();

/** Through the system's own tool: updates of this program then don't make the keychain ask again. */
export function createMacKeychainStore(tool = MACOS_TOOL) {
  const itemOf = (account: string) => ["-s", SERVICE, "-a", account];

  const read = async (account: string) => {
    try {
      return fromBase64(await runTool(tool, ["find-generic-password", ...itemOf(account), "-w"]));
    } catch (error) {
      if (exitStatusOf(error) === MACOS_NOT_FOUND) return null;
      throw new Error(`macOS Keychain refused to read: ${reasonOf(error)}`, { cause: error });
    }
  };

  return {
    kind: "keychain" as const,
    label: "macOS Keychain",
    read,
    async write(account: string, value: string) {
      // As hexadecimal digits of a base64 text, a password needs no quotes and is printed as it is.
      const password = Buffer.from(toBase64(value)).toString("hex");
      const command = ["add-generic-password", "-U", ...itemOf(account), "-X", password].join(" ");
      try {
        await runTool(tool, ["-i"], `${command}\n`);
      } catch (error) {
        throw new Error(`macOS Keychain refused to save: ${reasonOf(error)}`, { cause: error });
      }
      // The exit status says nothing about commands that came as input.
      if ((await read(account)) !== value) {
        throw new Error("macOS Keychain did not keep the sign-in. Is the keychain locked?");
      }
    },
    async remove(account: string) {
      try {
        await runTool(tool, ["delete-generic-password", ...itemOf(account)]);
      } catch (error) {
        if (exitStatusOf(error) !== MACOS_NOT_FOUND) throw error;
      }
    },
  };
}

/** The tool has no status of its own for this, but gives a reason for everything else. */
const isMissingOnLinux = (error: unknown) =>
  exitStatusOf(error) === 1 && !(error as { stderr?: string }).stderr?.trim();

/** The key store of a Linux desktop. */
export function createSecretServiceStore(tool = LINUX_TOOL) {
  const attributesOf = (account: string) => ["service", SERVICE, "account", account];
  return {
    kind: "keychain" as const,
    label: "Secret Service",
    async read(account: string) {
      try {
        return fromBase64(await runTool(tool, ["lookup", ...attributesOf(account)])) || null;
      } catch (error) {
        if (isMissingOnLinux(error)) return null;
        throw new Error(`Secret Service refused to read: ${reasonOf(error)}`, { cause: error });
      }
    },
    async write(account: string, value: string) {
      const args = ["store", "--label=Velquin Agent Tavrel", ...attributesOf(account)];
      try {
        await runTool(tool, args, toBase64(value));
      } catch (error) {
        throw new Error(`Secret Service refused to save: ${reasonOf(error)}`, { cause: error });
      }
    },
    async remove(account: string) {
      try {
        await runTool(tool, ["clear", ...attributesOf(account)]);
      } catch (error) {
        if (!isMissingOnLinux(error)) throw error;
      }
    },
  };
}
