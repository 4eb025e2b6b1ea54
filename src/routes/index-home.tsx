import { redirect } from "react-router";
import { readPinnedHomeRoute } from "#/stores/pinned-home-route.ts";

export { default } from "./home.tsx";

export function clientLoader() {
  const route = readPinnedHomeRoute();
  return route ? redirect(route) : null;
}
