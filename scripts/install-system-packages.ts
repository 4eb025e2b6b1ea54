import { spawnSync } from "node:child_process";

/** Installs those of the system's packages that it has, where this user may do that. */
export function installSystemPackages(...names: string[]): void {
  if (process.getuid?.() !== 0 || spawnSync("apt-get", ["--version"]).status !== 0) return;
  console.log(`Installing ${names.join(" and ")} from the system's packages...`);
  spawnSync("apt-get", ["update"], { stdio: "ignore" });
  for (const name of names) {
    spawnSync("apt-get", ["install", "-y", "--no-install-recommends", name], {
      stdio: "ignore",
      env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
    });
  }
}
