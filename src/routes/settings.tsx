import { Navigate, Outlet } from "react-router";
import { useNavigation } from "#/context/navigation-context.ts";
import { useConfig } from "#/hooks/settings/use-config.ts";

export default function Settings() {
  const { currentPath } = useNavigation();
  const isLlmHidden = useConfig().data?.feature_flags.hide_llm_settings;
  if (isLlmHidden && currentPath === "/settings/llm")
    return <Navigate to="/settings/app" replace />;
  return <Outlet />;
}
