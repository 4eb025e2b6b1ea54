import { isAbsolute, join } from "node:path";
import type { InstalledFrom } from "./installer.ts";
import { type Source, withoutSecrets } from "../../../server-kit/src/sources/locate-source.ts";
import { Integration } from "./read-marketplace.ts";

/** The page joins the path of a folder on this machine to its source. */
const placeName = ({ source, repo_path }: Omit<InstalledFrom, "name"> | Source) =>
  isAbsolute(source)
    ? join(source, repo_path ?? "")
    : `${withoutSecrets(source)} ${repo_path ?? ""}`.trim();

export const isSamePlace = (item: InstalledFrom, from: Source): boolean =>
  placeName(item) === placeName(from);

const withoutQuery = (address: unknown) =>
  String(address)
    .replace(/[?#].*/s, "")
    .replace(/\/+$/, "");

/** Tells an installed MCP server by what it is behind it: users change its name and add arguments. */
export function isServerOf(server: Record<string, unknown>, manifest: unknown): boolean {
  const { connectionOptions } = Integration.parse(manifest);
  return connectionOptions.some(({ transport }) => {
    if (!transport) return false;
    if (transport.kind !== "stdio") return withoutQuery(server.url) === withoutQuery(transport.url);
    const args = Array.isArray(server.args) ? server.args : [];
    return (
      transport.command === server.command &&
      transport.args.every((arg, index) => args[index] === arg)
    );
  });
}
