import { createReadStream } from "node:fs";
import { readFile } from "node:fs/promises";
import { fileURLToPath } from "node:url";
import type { Plugin } from "vite";

const WORKER = "mockServiceWorker.js";

/**
 * With WEBUI_MOCK_API=true the page plays its servers itself. A worker of the browser then hands it its
 * own requests, and its script has to lie at the page's root: only then does it see them all.
 */
export function offerMockMode({ WEBUI_MOCK_API } = process.env): Plugin {
  const workerFile = () => fileURLToPath(import.meta.resolve(`msw/${WORKER}`));
  const isOn = WEBUI_MOCK_API === "true";
  return {
    name: "offer-mock-mode",
    config: () => ({
      // A text that is known while the page is built: what can't be reached is left out.
      define: { "import.meta.env.WEBUI_MOCK_API": JSON.stringify(String(isOn)) },
      // Found only once the page runs, it would load the page anew.
      optimizeDeps: { include: isOn ? ["msw", "msw/browser"] : [] },
    }),
    configureServer({ middlewares }) {
      if (!isOn) return;
      middlewares.use(`/${WORKER}`, (_request, response) => {
        response.setHeader("Content-Type", "text/javascript");
        createReadStream(workerFile()).pipe(response);
      });
    },
    async generateBundle() {
      if (!isOn || this.environment.name !== "client") return;
      this.emitFile({ type: "asset", fileName: WORKER, source: await readFile(workerFile()) });
    },
  };
}
