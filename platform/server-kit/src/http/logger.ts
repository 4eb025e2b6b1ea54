const LEVELS = ["DEBUG", "INFO", "WARNING", "ERROR", "CRITICAL"] as const;
type Level = (typeof LEVELS)[number];

export type Logger = Record<"info" | "warn" | "error", (message: string) => void>;

// Whoever reads the output may leave first. A line that is lost then is no error: it would be logged,
// and lost again.
for (const stream of [process.stdout, process.stderr]) stream.on("error", () => {});

/** One line for each message; as JSON where another program reads them. */
export function openLogger({ level, asJson }: { level: string; asJson: boolean }): Logger {
  const known = LEVELS.findIndex((name) => name === level.toUpperCase());
  const lowest = known === -1 ? LEVELS.indexOf("WARNING") : known;
  const write = (levelname: Level) => (message: string) => {
    if (LEVELS.indexOf(levelname) < lowest) return;
    console.log(asJson ? JSON.stringify({ levelname, message }) : `${levelname} ${message}`);
  };
  return { info: write("INFO"), warn: write("WARNING"), error: write("ERROR") };
}
