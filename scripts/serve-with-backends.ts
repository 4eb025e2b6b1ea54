import type { Plugin, ProxyOptions } from "vite";
import { makeConfigInjectionScript, PAGE_SECURITY_POLICY } from "./page-globals.ts";
import { AGENT_SERVER_ROUTE_PREFIXES } from "./stack/service-routes.ts";

function proxyTo(target: string): ProxyOptions {
  return { target, ws: true, changeOrigin: true };
}

/**
 * Lets the development web server stand in for the static server: it forwards what belongs to the
 * backends and writes the same globals into the page. The launcher tells it where and what.
 */
export function serveWithBackends(environment = process.env): Plugin {
  const {
    WEBUI_AUTH_REQUIRED,
    WEBUI_BACKEND_HOST = "127.0.0.1:8000",
    WEBUI_BIND_HOST = "127.0.0.1",
    WEBUI_FRONTEND_PORT,
    WEBUI_SESSION_API_KEY,
    WEBUI_USE_TLS,
    WEBUI_VSCODE_BASE_PATH,
    WEBUI_VSCODE_TARGET,
  } = environment;
  const backend = `${WEBUI_USE_TLS === "true" ? "https" : "http"}://${WEBUI_BACKEND_HOST}`;
  const routes = AGENT_SERVER_ROUTE_PREFIXES.map((prefix) => [prefix, proxyTo(backend)] as const);
  const globals = makeConfigInjectionScript({
    sessionApiKey: WEBUI_SESSION_API_KEY || null,
    authRequired: WEBUI_AUTH_REQUIRED === "true",
    runtimeServicesInfo: null,
    lockToCloud: null,
    basePath: "/",
    vscodeBasePath: WEBUI_VSCODE_BASE_PATH ?? null,
    disableTelemetry: false,
    featurePolicy: null,
  });

  return {
    name: "serve-with-backends",
    apply: "serve",
    // What the command line asks for stands in `server` already.
    config: ({
      server: {
        host = WEBUI_BIND_HOST,
        port = Number(WEBUI_FRONTEND_PORT) || 3001,
        strictPort = WEBUI_FRONTEND_PORT !== undefined,
      } = {},
    }) => ({
      // Two servers that share this folder take each other's prepared packages away.
      cacheDir: `node_modules/.vite/${port}`,
      // Packages that turn up only when the page asks for them break its first visit.
      optimizeDeps: { entries: ["src/**/*.{ts,tsx}", "!**/*.test.*"] },
      server: {
        host,
        port,
        strictPort,
        // The page holds the session key, which pages on other local ports must not read.
        cors: false,
        proxy: {
          ...Object.fromEntries(routes),
          ...(WEBUI_VSCODE_BASE_PATH &&
            WEBUI_VSCODE_TARGET && { [WEBUI_VSCODE_BASE_PATH]: proxyTo(WEBUI_VSCODE_TARGET) }),
        },
      },
    }),
    // What the returned function adds comes after the proxy: pages of the backends stay as they are.
    configureServer: (server) => () => {
      server.middlewares.use((request, response, next) => {
        response.setHeader("Content-Security-Policy", PAGE_SECURITY_POLICY);
        if (!request.headers.accept?.includes("text/html")) return next();
        // The router renders the document itself, so the globals go into what it sends.
        const write = response.write.bind(response) as (chunk: unknown) => boolean;
        let isInserted = false;
        response.write = (chunk: unknown) => {
          const text = chunk instanceof Uint8Array ? Buffer.from(chunk).toString() : chunk;
          if (isInserted || typeof text !== "string" || !text.includes("<head>")) {
            return write(chunk);
          }
          isInserted = true;
          return write(text.replace("<head>", () => `<head>${globals}`));
        };
        next();
      });
    },
  };
}
