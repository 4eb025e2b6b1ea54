/*
 * Shows what program a plugin brings, and makes an automation from it. Both routes check the
 * request, get the plugin's folder and revision within a callback, and read the manifest there.
 * The install then checks the config, packs the folder and saves the automation, in this order, so
 * that a refused plugin or config leaves no automation behind. The id of the template decides
 * whether an install is a repeated one.
 */
import type { DescribedRoute } from "../../../server-kit/src/http/describe-api.ts";
import { ApiError, type ApiRequest } from "../../../server-kit/src/http/route.ts";
import { withLinkedPlugin } from "../../../server-kit/src/sources/with-linked-plugin.ts";
import { buildPluginSpecAutomation } from "../build-automation.ts";
import { API_PREFIX, type Context } from "../context.ts";
import { checkConfig } from "../plugins/check-config.ts";
import { packPlugin } from "../plugins/pack-plugin.ts";
import { readPluginManifest } from "../plugins/plugin-manifest.ts";
import { check, problemsOf, readChecked, refuse } from "../read-checked.ts";
import { PluginSpecRequest } from "../requests.ts";
import { PluginSource } from "../store/automation.ts";
import { toAutomationAnswer } from "../to-answer.ts";

const PATH = `${API_PREFIX}/v1/plugin-spec`;
/**
 * A full commit id in lower-case hex, 40 to 64 digits long. A branch, a tag or a shortened id such
 * as "a1b2c3d" doesn't match.
 */
const COMMIT = /^[\da-f]{40,64}$/;

/** Automations whose program a plugin brings. */
export function pluginSpecRoutes(context: Context): DescribedRoute[] {
  const { store, schedules, extensionsPath } = context;

  return [
    {
      method: "GET",
      path: `${PATH}/preflight`,
      summary:
        "What the plugin at ?source= (with ?ref= and ?repo_path=) says of the program that it brings. Runs nothing of it.",
      async handle({ query, signal }: ApiRequest) {
        const wanted = check(PluginSource, Object.fromEntries(query));
        if (!wanted.success) throw refuse(problemsOf(wanted.error));
        const plugin = wanted.data;
        return withLinkedPlugin(plugin, { signal, extensionsPath }, async (folder, revision) => {
          const { name, description, automation } = await readPluginManifest(folder, plugin);
          const { config_schema, suggested_trigger } = automation;
          return {
            json: {
              manifest: { name, description, config_schema },
              resolved_ref: revision,
              suggested_trigger,
            },
          };
        });
      },
    },
    {
      method: "POST",
      path: PATH,
      summary:
        "Makes an automation that runs the program of a plugin, or answers the one that was made of the same `template.id` before.",
      accepts: PluginSpecRequest,
      async handle(request) {
        const wanted = await readChecked(request, PluginSpecRequest);
        const { plugin, config, template } = wanted;
        // Asked twice: before the plugin is read, which spares a repeated request all the work,
        // and again just before the save.
        const findInstalled = () => {
          const installed = store.automations.findOfPlugin(template.id);
          return installed && { json: toAutomationAnswer(installed) };
        };
        const { signal } = request;
        return (
          findInstalled() ??
          withLinkedPlugin(plugin, { signal, extensionsPath }, async (folder, revision) => {
            // Refuses only when the plugin has a revision and the template names a full commit
            // that differs from it. With a null revision, or a version such as "unresolved", there
            // is nothing to compare and the install goes on.
            if (
              revision !== null &&
              COMMIT.test(template.version) &&
              template.version !== revision
            ) {
              throw new ApiError(
                409,
                "The plugin has changed since you looked at it. Look at it again before you install it.",
              );
            }
            const manifest = await readPluginManifest(folder, plugin);
            const { config_schema } = manifest.automation;
            const checked = checkConfig(config_schema, config ?? {});
            const bundle = await packPlugin(folder, plugin.source);
            // The second look, the adding of the bundle and the save stand in one callback that
            // awaits nothing, so no other request of this process comes between them. The bundle
            // is added after the look, so that an install that comes too late stores none.
            return store.atOnce(() => {
              // Somebody may have installed it in the meantime.
              const installed = findInstalled();
              if (installed) return installed;
              const automation = buildPluginSpecAutomation(
                { ...wanted, config: checked },
                { ...manifest, tarball_path: store.bundles.add(wanted.name, bundle) },
                context.callerOf(request),
              );
              store.automations.save(automation);
              schedules.look();
              return { status: 201, json: toAutomationAnswer(automation) };
            });
          })
        );
      },
    },
  ];
}
