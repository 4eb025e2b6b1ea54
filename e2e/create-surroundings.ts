import { prepareSurroundings } from "../scripts/stack/surroundings-for-test.ts";

export type Surroundings = {
  /** Where a user opens the page. */
  address: string;
  sessionApiKey: string;
  /** The home folder of this run: settings, keys, conversations and workspaces lie below it. */
  home: string;
  /** What a stack must be started with to stay there. */
  environment: NodeJS.ProcessEnv;
};

/** Gives a stack a home folder and ports of its own. Whoever asks removes the folder. */
export async function createSurroundings(): Promise<Surroundings> {
  const { home, ports, environment } = await prepareSurroundings();
  const sessionApiKey = "journey-session-key";
  return {
    address: `http://localhost:${ports.get("ingress")}`,
    sessionApiKey,
    home,
    environment: {
      ...environment,
      LOCAL_BACKEND_API_KEY: sessionApiKey,
      // The agent server then tells what it has received.
      VQ_STAND_IN_CONTROL: "1",
    },
  };
}
