import OPERATIONS from "../config/drav-operations.json" with { type: "json" };

type Registry = {
  handle(channel: string, answer: (sender: unknown, ...args: unknown[]) => unknown): void;
};

type Options = {
  /** Where the desktop application keeps the files of its user. */
  userDataPath: string;
  /** Encryption by the operating system's key store. */
  stringEncryption: object | null;
  openExternal: (address: string) => Promise<void>;
};

/**
 * The place where the service for managed agents is plugged into the desktop application. Until
 * there is one, every operation tells the page so.
 */
export function createDravTunnelBridge(_options: Options) {
  return {
    registerIpc(registry: Registry): void {
      for (const operation of OPERATIONS) {
        registry.handle(`drav:${operation}`, () => {
          throw new Error("Managed agents are not available yet.");
        });
      }
    },
    dispose: async () => {},
  };
}
