/*
 * Declares one index route, so home.tsx answers the root path.
 */
import { index, type RouteConfig } from "@react-router/dev/routes";

export default [index("routes/home.tsx")] satisfies RouteConfig;
