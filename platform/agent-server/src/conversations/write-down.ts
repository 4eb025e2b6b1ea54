import { ApiError } from "../../../server-kit/src/http/route.ts";

const NO_ROOM = ["ENOSPC", "EDQUOT"];

/** Writes to the disk, and says in words of the user when that one is full. */
export function writeDown(write: () => void): void {
  try {
    write();
  } catch (error) {
    const isFull =
      error instanceof Error && "code" in error && NO_ROOM.includes(String(error.code));
    if (!isFull) throw error;
    throw new ApiError(
      507,
      "The disk is full, so the conversation can't go on. Make some room, then send a message.",
    );
  }
}
