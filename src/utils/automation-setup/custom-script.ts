export const DEFAULT_ENTRYPOINT = "python3 main.py";
export const CUSTOM_CODE_FILE_NAME = "main.py";
export const DEFAULT_SETUP_SCRIPT_PATH = "setup.sh";
/** Does nothing. */
export const DEFAULT_SETUP_SCRIPT = "#!/usr/bin/env bash\n:\n";

/** A program to begin with, which tells the backend how it went. */
export const buildDefaultCustomScript = (prompt: string): string => `\
import json
import os
import urllib.request

PROMPT = ${JSON.stringify(prompt)}


def report(status, error=None):
    address = os.environ.get("AUTOMATION_CALLBACK_URL")
    if not address:
        return
    body = {"status": status, "run_id": os.environ.get("AUTOMATION_RUN_ID", "")}
    if error is not None:
        body["error"] = error
    key = os.environ.get("AUTOMATION_CALLBACK_API_KEY", "")
    request = urllib.request.Request(
        address,
        data=json.dumps(body).encode(),
        headers={"Content-Type": "application/json", "Authorization": f"Bearer {key}"},
    )
    urllib.request.urlopen(request, timeout=10)


def main():
    print(f"Automation prompt: {PROMPT}")


if __name__ == "__main__":
    try:
        main()
    except Exception as error:
        report("FAILED", str(error))
        raise
    report("COMPLETED")
`;

/** An agent may write this path. It leads nowhere out of the archive, and to no other file in it. */
export function isSetupScriptPath(path: string): boolean {
  const parts = path.trim().split("/");
  return (
    parts.every((part) => part !== "" && part !== "." && part !== "..") &&
    path.trim() !== CUSTOM_CODE_FILE_NAME
  );
}

/** The name of a bundle, as people know it. */
export function getBundleFileName(path: string): string {
  const name = path.trim().split("/").findLast(Boolean) ?? path.trim();
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
