/*
 * Puts the plugins screen inside the extensions page frame, under its own test id.
 */
import { ExtensionsPage } from "../extensions-page.tsx";
import { PluginsScreen } from "./plugins-screen.tsx";

export function PluginsRoute() {
  return (
    <ExtensionsPage testId="skills-plugins-screen">
      <PluginsScreen />
    </ExtensionsPage>
  );
}
