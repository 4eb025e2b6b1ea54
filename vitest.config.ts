import { defineConfig } from "vitest/config";

export default defineConfig({
  test: {
    include: ["{src,scripts,desktop,platform,tools,bench}/**/*.test.{ts,tsx}"],
    testTimeout: 20_000,
  },
});
