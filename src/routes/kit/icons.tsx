/*
 * Renders a kit page with the icon set, agent and git host icons, integration badges and the logo,
 * at several sizes where size matters. The icon set is collected from the icon folder when the
 * module loads, so a new icon file appears without an edit here. Agents and git hosts come from
 * fixed lists, and integrations from the catalog of the extensions package.
 */
import { INTEGRATION_CATALOG } from "@velquin/extensions/integrations";
import type { ComponentType, SVGProps } from "react";
import { SvgVelquinLogo } from "#/assets/branding/velquin-logo.tsx";
import { SvgVelquinLogoWhite } from "#/assets/branding/velquin-logo-white.tsx";
import { McpLogoBadge } from "#/components/blocks/mcp/mcp-logo-badge.tsx";
import { Specimen, SpecimenGroup } from "#/routes/kit/layout/specimen.tsx";
import { AgentBrandIcon } from "#/components/shared/agent-brand-icon.tsx";
import { GitProviderIcon } from "#/components/shared/git-provider-icon.tsx";

export const title = "Icons";

type Icon = ComponentType<SVGProps<SVGSVGElement>>;

/**
 * Vite expands the glob at build time, so the patterns must stay literal strings. Eager loading
 * puts the modules in the result directly, not behind promises, so the list is complete before the
 * first render. Each export becomes one entry and must therefore be a component. The path
 * "../../icons/pin.tsx" would give the name "pin". Paths are relative to this folder, so the glob
 * and the replaced prefix have to change together.
 */
const icons = Object.entries(
  import.meta.glob<Record<string, Icon>>(["../../icons/*.tsx", "!**/*.test.tsx"], { eager: true }),
).flatMap(([path, module]) =>
  Object.values(module).map((Icon) => ({
    name: path.replace("../../icons/", "").replace(".tsx", ""),
    Icon,
  })),
);

/**
 * With a 16px root font these are 48, 24, 16 and 12 pixels, the same steps the agent icons below
 * take as numbers. Tailwind finds classes by scanning the source, so they are written out in full.
 */
const SIZES = ["size-12", "size-6", "size-4", "size-3"];
const AGENTS = ["velquin", "claude-code", "codex", "gemini", "pi", "opencode", "cli-generic"];
const GIT_PROVIDERS = ["github", "gitlab", "bitbucket", "bitbucket_data_center", "azure_devops"];

/**
 * Colours the paths of the logo except those whose fill attribute is exactly "transparent", which
 * would otherwise turn into solid shapes. A CSS fill wins over the attribute in the SVG.
 */
const LOGO_CLASS = "[&_path:not([fill=transparent])]:fill-contrast";

/**
 * The null added after the catalog shows the badge for an integration that has no entry, hence the
 * optional chaining on the id. The badge sizes need "as const", or they would widen to plain
 * strings.
 */
export default function Icons() {
  return (
    <>
      <SpecimenGroup title="Icon set">
        {icons.map(({ name, Icon }) => (
          <Specimen key={name} label={name} className="w-36">
            <div className="text-contrast flex items-center gap-2.5">
              {SIZES.map((size) => (
                <Icon key={size} className={size} aria-hidden />
              ))}
            </div>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Agents">
        {AGENTS.map((kind) => (
          <Specimen key={kind} label={kind}>
            <div className="text-contrast flex items-center gap-3">
              {[48, 24, 16, 12].map((size) => (
                <AgentBrandIcon key={size} kind={kind} size={size} />
              ))}
            </div>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Git hosts">
        {GIT_PROVIDERS.map((provider) => (
          <Specimen key={provider} label={provider}>
            <GitProviderIcon gitProvider={provider} className="text-contrast" />
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Integrations">
        {[...INTEGRATION_CATALOG, null].map((entry) => (
          <Specimen key={entry?.id ?? ""} label={entry?.id ?? "without an entry"}>
            <div className="flex items-center gap-3">
              {(["md", "base", "sm", "xs"] as const).map((size) => (
                <McpLogoBadge key={size} entry={entry} size={size} />
              ))}
            </div>
          </Specimen>
        ))}
      </SpecimenGroup>
      <SpecimenGroup title="Logo">
        <Specimen label="velquin-logo">
          <SvgVelquinLogo width={92} height={60} className={LOGO_CLASS} aria-hidden />
        </Specimen>
        <Specimen label="in the sidebar">
          <SvgVelquinLogo width={46} height={30} className={LOGO_CLASS} aria-hidden />
        </Specimen>
        <Specimen label="velquin-logo-white">
          <SvgVelquinLogoWhite width={56} height={56} className={LOGO_CLASS} aria-hidden />
        </Specimen>
      </SpecimenGroup>
    </>
  );
}
