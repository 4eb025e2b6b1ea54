/*
 * Puts a server under constant installs and updates of one plugin and one skill, then checks the
 * copies on disk. Each round of change writes a new version number into every source file and
 * notes it as confirmed once the server has answered. check compares the installed files with
 * those notes, which outlive a single run because they are held by openExtensionChanges.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout as sleep } from "node:timers/promises";
import { MarketplacesClient, PluginsClient } from "@velquin/agent-server-client";

type Access = { host: string; apiKey: string };

const FILES = Array.from({ length: 50 }, (_, index) => `${index}.txt`);
const FOLDERS = ["installed_plugins", "marketplaces", "skills"];

/**
 * Installs and updates extensions until the server is gone. Checks afterwards that each is whole, the old
 * one or the new one, and that nothing else is left.
 */
export function openExtensionChanges(home: string) {
  const source = join(home, "extensions-source");
  // check lists this folder even when no skill was ever confirmed, and readdirSync throws on a
  // missing one.
  mkdirSync(join(home, ".velquin/skills"), { recursive: true });
  let newest = 0;
  /** By what was installed: the version that was confirmed last. */
  const confirmed = { plugin: 0, skill: 0 };

  // The number is the whole content of each file, so a copy that mixes two versions shows itself.
  function writeNext(): number {
    newest += 1;
    for (const folder of ["plugins/crash/skills/crash", "skills/crash"]) {
      mkdirSync(join(source, folder), { recursive: true });
      for (const name of [...FILES, "SKILL.md"]) {
        writeFileSync(join(source, folder, name), `${newest}`);
      }
    }
    return newest;
  }

  // A newer version than the confirmed one passes, as its answer may have been cut off. With 6
  // confirmed and 7 under way, all 6 or all 7 is fine, all 5 throws, and so does a mix. A missing
  // file makes the read throw.
  function checkCopy(folder: string, oldest: number): void {
    const versions = [...FILES, "SKILL.md"].map((name) => readFileSync(join(folder, name), "utf8"));
    const [version] = new Set(versions);
    if (new Set(versions).size > 1) throw new Error(`${folder} is half old and half new.`);
    if (Number(version) < oldest) throw new Error(`${folder} has gone back to ${version}.`);
  }

  return {
    async change(access: Access): Promise<void> {
      const plugins = new PluginsClient(access);
      const marketplaces = new MarketplacesClient(access);
      const skill = { kind: "skill", name: "crash", force: true } as const;
      try {
        const place = { source, ref: null, repo_path: null, token_secret: null };
        for (;;) {
          const version = writeNext();
          // Asks the server instead of trusting the notes: an install may have finished without
          // its answer getting through.
          const { plugins: installed } = await plugins.listInstalledPlugins();
          if (installed.length > 0) await plugins.refreshPlugin("crash");
          else await plugins.installPlugin({ source, repo_path: "plugins/crash" });
          confirmed.plugin = version;
          const added = await marketplaces.listMarketplaces();
          if (added.length > 0) await marketplaces.refreshMarketplace("extensions-source");
          else await marketplaces.addMarketplace({ ...place, trusted: true });
          await marketplaces.installEntry("extensions-source", skill);
          confirmed.skill = version;
        }
      } catch {
        // Killed, as it should be.
      }
    },

    /** Gives how many versions there have been. */
    async check(access: Access): Promise<number> {
      const { plugins } = await new PluginsClient(access).listInstalledPlugins();
      const folder = plugins[0]?.install_path;
      if (folder) checkCopy(join(folder, "skills/crash"), confirmed.plugin);
      else if (confirmed.plugin > 0) throw new Error("The plugin is lost.");
      if (confirmed.skill > 0) checkCopy(join(home, ".velquin/skills/crash"), confirmed.skill);
      // What is left of the last life goes in the background.
      for (let wait = 10; ; wait *= 2) {
        // One directory in each folder is expected; a second one counts as left over. The pauses
        // double from 10 ms to 2560 ms, 5110 ms in all, and the tenth look throws if something
        // still remains.
        const left = FOLDERS.flatMap((name) => {
          const entries = readdirSync(join(home, ".velquin", name), { withFileTypes: true });
          return entries.filter((entry) => entry.isDirectory()).slice(1);
        });
        if (left.length === 0) return newest;
        if (wait > 5000) throw new Error(`${left.map(({ name }) => name).join()} is left over.`);
        await sleep(wait);
      }
    },
  };
}
