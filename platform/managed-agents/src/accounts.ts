/*
 * Holds two teams and the tokens that open them, all in memory. Requests go through `accessOf`,
 * which turns the authorization header into an access or throws 401, and then `teamOf` or
 * `accountOf` checks its own permission and throws 403. Sign-ins add expiring tokens to the same
 * map, and revoking takes them out.
 */
import { randomBytes } from "node:crypto";
import type { IncomingHttpHeaders } from "node:http";
import { refuse } from "./refuse.ts";

/**
 * Other modules compare teams by reference, so the same object has to be handed out each time. An
 * equal copy would own nothing.
 */
export type Team = { uuid: string; name: string; email: string };

type Access = { team: Team; mayUseAgents: boolean; mayReadAccount: boolean; expiresAt: number };

export type Accounts = ReturnType<typeof openAccounts>;

const newToken = () => randomBytes(32).toString("hex");

/** Personal tokens are one letter, 64 times. */
export function openAccounts() {
  const teamOf = (name: string): Team => ({
    uuid: crypto.randomUUID(),
    name,
    email: "user@velquin.example",
  });
  const teamA = teamOf("Mock Team A");
  const teamB = teamOf("Mock Team B");
  const forever = { mayUseAgents: true, mayReadAccount: true, expiresAt: Infinity };
  // The third token may read the account but not work on agents, and the fourth the other way
  // round, so each 403 can be provoked alone.
  const accesses = new Map<string, Access>([
    ["a".repeat(64), { ...forever, team: teamA }],
    ["b".repeat(64), { ...forever, team: teamB }],
    ["c".repeat(64), { ...forever, team: teamA, mayUseAgents: false }],
    ["d".repeat(64), { ...forever, team: teamA, mayReadAccount: false }],
  ]);

  function accessOf({ authorization = "" }: IncomingHttpHeaders): Access {
    const access = accesses.get(authorization.replace(/^Bearer /, ""));
    // Infinity is never below the current time, so the fixed tokens don't expire. An expired token
    // stays in the map but is answered like an unknown one.
    if (!access || access.expiresAt < Date.now()) {
      throw refuse(401, "Unable to authenticate you", "unauthorized");
    }
    return access;
  }

  return {
    /** The team on whose agents the caller may work. */
    teamOf(headers: IncomingHttpHeaders): Team {
      const { team, mayUseAgents } = accessOf(headers);
      if (mayUseAgents) return team;
      throw refuse(403, "Your team has no access to managed agents.", "forbidden");
    },
    accountOf(headers: IncomingHttpHeaders): Team {
      const { team, mayReadAccount } = accessOf(headers);
      if (mayReadAccount) return team;
      throw refuse(403, "You are not authorized to perform this operation", "forbidden");
    },
    /** For a sign-in in the browser. */
    grant(seconds: number): { token: string; team: Team } {
      const token = newToken();
      // `expiresAt` has to follow the spread to replace Infinity. 3600 seconds become 3,600,000 ms
      // from now.
      accesses.set(token, { ...forever, team: teamA, expiresAt: Date.now() + seconds * 1000 });
      return { token, team: teamA };
    },
    revoke(headers: IncomingHttpHeaders, token: string): void {
      // Called only for its check: whoever revokes needs a valid token too.
      accessOf(headers);
      accesses.delete(token);
    },
  };
}
