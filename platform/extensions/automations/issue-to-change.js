/*
 * Builds one automation template, in which an agent settles labelled issues from a tracker and
 * opens a pull or merge request on a code host. The two ids pick a row from each table, and the
 * wording, the required integrations and the form follow from those rows. Strings mix two kinds of
 * placeholder: `${...}` is filled while the template is built, while `{{form.x}}` stays in the
 * text and names a field of the setup form.
 */
import { flow, model, onSchedule } from "./template-parts.js";

/**
 * `group` marks a tracker whose issues are narrowed by a project or team key rather than by
 * repository. It switches on both the extra form field and the wording that refers to it;
 * `example` is that field's placeholder.
 */
const trackers = {
  github: { name: "GitHub" },
  gitlab: { name: "GitLab" },
  jira: { name: "Jira", group: "project", example: "SHOP" },
  linear: { name: "Linear", group: "team", example: "ENG" },
};

const hosts = {
  github: { name: "GitHub", change: "pull request" },
  gitlab: { name: "GitLab", change: "merge request" },
  bitbucket: { name: "Bitbucket", change: "pull request" },
};

/** The templates that turn issues of one service into changes on another, or on the same. */
export function issueToChange(id, popularityRank, trackerId, hostId) {
  // An id that is not in its table gives undefined, and the first property read from it below
  // throws, so a wrong id fails while the template is built.
  const tracker = trackers[trackerId];
  const host = hosts[hostId];
  const sameService = trackerId === hostId;
  // Jira gives "of the project {{form.group}}", GitHub "of {{form.repository}}". The form below
  // adds `group` under the same condition; if the two differed, the prompt would name a field that
  // the form lacks.
  const place = tracker.group ? `of the ${tracker.group} {{form.group}}` : "of {{form.repository}}";
  // With one service for both roles the two computed keys would be equal and the second message
  // would replace the first, so that case gets a single message covering both tasks.
  const integrations = sameService
    ? {
        [hostId]: { message: `Connect ${host.name} to read issues and open ${host.change}s.` },
      }
    : {
        [trackerId]: { message: `Connect ${tracker.name} to read issues and answer in them.` },
        [hostId]: { message: `Connect ${host.name} to open ${host.change}s.` },
      };
  // The schedule fires every 15 minutes and the prompt takes one issue a run, skipping those that
  // already have a change, so three waiting issues need at least three runs. Spreading an
  // undefined `tracker.group` adds no field.
  return {
    id,
    name: `${tracker.name} issue to ${sameService ? "" : `${host.name} `}${host.change}`,
    description: `Takes ${tracker.name} issues that carry a label of your choice and opens a ${host.change} for each.`,
    category: "Development",
    version: "1.0.0",
    popularityRank,
    requires: { integrations, features: ["promptAutomations"] },
    diagram: flow(
      "Issue gets the label",
      "Agent settles it and runs the tests",
      `New ${host.change}`,
    ),
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        note: "Each run takes one issue, the oldest first.",
        args: {
          repository: {
            type: "repo-picker",
            provider: hostId,
            label: "Repository",
            help: `Where the ${host.change}s are opened.`,
            required: true,
          },
          ...(tracker.group && {
            group: {
              type: "text",
              label: tracker.group === "team" ? "Team key" : "Project key",
              help: `Only issues of this ${tracker.group} are taken.`,
              placeholder: tracker.example,
              required: true,
            },
          }),
          label: {
            type: "text",
            label: "Label",
            help: "Only issues with this label are taken.",
            required: true,
            default: "velquin",
          },
          model,
        },
        triggers: onSchedule("*/15 * * * *"),
      },
      prompt: [
        `Find the open ${tracker.name} issues ${place} that carry the label "{{form.label}}" and have no ${host.change} yet. If there is none, finish.`,
        `Otherwise take the oldest one only. Settle it in {{form.repository}} with the smallest change that does, run the tests, and open a ${host.change} that names the issue. Leave a link to it in the issue.`,
        `If the issue cannot be understood, ask in a comment and open nothing. Leave issues alone in which your question still waits for an answer.`,
      ].join("\n\n"),
      message: `Set up an automation that opens ${host.change}s in {{form.repository}} for ${tracker.name} issues with the label "{{form.label}}".`,
    },
  };
}
