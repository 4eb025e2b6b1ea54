import { spawn } from "node:child_process";

/** Some openers stay as long as the browser that they have started. */
const LONG_ENOUGH_MS = 3000;

const openers: Partial<Record<NodeJS.Platform, [command: string, ...args: string[]]>> = {
  darwin: ["open"],
  win32: ["rundll32", "url.dll,FileProtocolHandler"],
};

/** Hands an address to the system, without a shell that could read more into it. */
export function openExternal(address: string): Promise<void> {
  const [command, ...args] = openers[process.platform] ?? ["xdg-open"];
  return new Promise((resolve, reject) => {
    const opener = spawn(command, [...args, address], { stdio: "ignore", detached: true });
    opener.on("error", reject);
    opener.on("exit", (code) => {
      if (code === 0) resolve();
      else reject(new Error(`The system could not open ${address} (${command}: ${code}).`));
    });
    setTimeout(resolve, LONG_ENOUGH_MS).unref();
    opener.unref();
  });
}
