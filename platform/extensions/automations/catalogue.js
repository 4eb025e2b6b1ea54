/*
 * Holds the catalogue of automations as plain data, in the shape that automationsRule describes.
 * An entry says how it is presented, which integrations and features it requires, and mostly also
 * how it is set up: form fields, triggers, and a prompt, bundle, set of actions or message to
 * build it from. Fields and triggers that recur come from template-parts.js, and the entries that
 * turn an issue into a change come from issueToChange. What a user enters reaches prompts, filters
 * and config through {{form.name}} placeholders, so a field and the placeholders that name it must
 * be renamed together.
 */
import { issueToChange } from "./issue-to-change.js";
import { eventType, flow, githubRepository, model, onSchedule } from "./template-parts.js";

/**
 * Entries with a popularityRank run from 90 down to 20, and the two without one come last. A key
 * written after a spread replaces the shared value for that entry alone, as with help after
 * githubRepository. The filter must suit the field: the reviewer allows multiple repositories and
 * tests with contains, while the watchdog takes one and compares with ==. In the issue triage, all
 * three actions share repository and tone, but {{form.rules}} belongs to the prompt action only.
 * Schedules are cron expressions: "0 9 * * 1-5" is nine o'clock from Monday to Friday.
 */
export const AUTOMATION_CATALOG = [
  {
    id: "github-pr-reviewer",
    name: "GitHub PR reviewer",
    description: "Reviews each new pull request and comments on the lines that need work.",
    category: "Code review",
    version: "1.0.0",
    popularityRank: 90,
    skill: "pull-request-review",
    icon: "shield-check",
    requires: {
      integrations: {
        github: { message: "Connect GitHub to read pull requests and write comments." },
      },
      features: ["promptAutomations"],
    },
    impact: {
      basis: "completed-runs",
      one: "1 pull request reviewed",
      other: "{{count}} pull requests reviewed",
    },
    diagram: flow("Pull request opened", "Agent reviews it", "Comments"),
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        note: "Pick the repositories to watch.",
        args: {
          repository: {
            ...githubRepository,
            multiple: true,
            label: "Repositories",
            help: "Where pull requests are reviewed.",
          },
          model,
        },
        triggers: { event: { on: eventType("What starts a review.", "pull_request.opened") } },
      },
      prompt: [
        "Review the pull request that started this run, in {{form.repository}}.",
        "Read the change together with the code that calls it, and run what you doubt. Comment on the line itself for each fault that you can prove: wrong results, lost data, security holes, races, broken callers. Send all comments as one review. Leave out style, and what others have said.",
        "If you find nothing, say so in one sentence. Do not approve, merge or push.",
      ].join("\n\n"),
      message: "Set up a pull request reviewer for {{form.repository}}.",
      filter: "contains({{form.repository}}, repository.full_name)",
    },
  },
  {
    id: "slack-standup-digest",
    name: "Slack standup digest",
    description: "Posts what your channels talked about since yesterday, and which questions wait.",
    category: "Reporting",
    version: "1.2.0",
    popularityRank: 80,
    icon: "timer",
    requires: {
      integrations: {
        slack: {
          message: "Save the bot token of Slack as the secret SLACK_BOT_TOKEN.",
          required: false,
        },
      },
      features: ["bundleAutomations"],
    },
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        note: "Reads the public channels that the bot has joined. Uses no model.",
        args: {
          channel: {
            type: "text",
            label: "Channel",
            help: "Where the digest is posted. Invite the bot to it.",
            placeholder: "standup",
            required: true,
            constraints: { minLength: 1, maxLength: 80 },
          },
          hours: {
            type: "number",
            label: "Hours",
            help: "How far back to look.",
            required: true,
            default: 24,
            constraints: { min: 1, max: 168 },
          },
        },
        triggers: onSchedule("0 9 * * 1-5"),
      },
      bundle: {
        version: "1.2.0",
        entrypoint: "python3 main.py",
        setupScript: "setup.sh",
        timeout: 900,
        files: {
          "main.py": "automations/slack-standup-digest/main.py",
          "setup.sh": "automations/slack-standup-digest/setup.sh",
        },
        config: { channel: "{{form.channel}}", hours: "{{form.hours}}", dryRun: false },
      },
    },
  },
  {
    id: "github-issue-triage",
    name: "GitHub issue triage",
    description: "Labels new issues, finds duplicates and asks for what is missing.",
    category: "Issue tracking",
    version: "1.0.0",
    popularityRank: 70,
    requires: {
      integrations: { github: { message: "Connect GitHub to read and label issues." } },
    },
    diagram: flow(
      "Issue opened",
      "Agent reads it and looks for others like it",
      "Labels and an answer",
    ),
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: {
          repository: { ...githubRepository, help: "Whose issues to triage." },
          tone: {
            type: "select",
            label: "Tone",
            help: "How answers sound.",
            required: true,
            default: "brief",
            options: [
              { value: "brief", label: "Brief" },
              { value: "friendly", label: "Friendly" },
            ],
          },
        },
        triggers: {
          ...onSchedule("0 * * * *"),
          event: {
            source: {
              type: "event-source",
              label: "Source",
              help: "Who sends the event.",
              required: true,
              default: "github",
            },
            on: eventType("What starts a run.", "issues.opened"),
          },
        },
      },
      actions: {
        prompt: {
          label: "Describe the rules",
          help: "The agent follows your words.",
          features: ["promptAutomations"],
          args: {
            rules: {
              type: "textarea",
              label: "Rules",
              help: "Which labels to set, and when.",
              placeholder: "bug: something that worked is broken",
              required: true,
            },
          },
          prompt:
            "Triage the issues of {{form.repository}} that have no label yet. Set labels by the rules below, link an earlier issue about the same thing, and ask for what is missing to reproduce a fault. Write one comment at most, in a {{form.tone}} tone. Never close an issue.\n\nRules:\n{{form.rules}}",
        },
        plugin: {
          label: "Use a plugin",
          help: "The plugin brings the rules.",
          features: ["pluginAutomations"],
          args: {
            pluginSources: {
              type: "plugin-sources",
              label: "Plugins",
              help: "One source a line.",
              placeholder: "github:owner/repo",
              required: true,
            },
          },
          prompt:
            "Triage the issues of {{form.repository}} that have no label yet by the rules of the loaded plugins. Tone: {{form.tone}}.",
          plugins: "{{form.pluginSources}}",
        },
        upload: {
          label: "Upload a script",
          help: "A tar archive with your own program.",
          features: ["bundleAutomations"],
          args: {
            tarball: {
              type: "tarball-upload",
              label: "Archive",
              help: "A .tar or .tar.gz file.",
              required: true,
            },
            entrypoint: {
              type: "text",
              label: "Command",
              help: "What starts the program.",
              required: true,
              default: "python3 main.py",
            },
          },
          tarballPath: "{{form.tarball}}",
          entrypoint: "{{form.entrypoint}}",
        },
      },
    },
  },
  issueToChange("github-issue-to-pr", 65, "github", "github"),
  {
    id: "custom-automation",
    name: "Custom automation",
    description: "Say what you need, and the agent sets it up with you.",
    category: "General",
    popularityRank: 60,
    skill: "automation-builder",
    icon: "sparkles",
    requires: { integrations: {} },
    setup: {
      version: "1.0",
      mode: "assisted",
      form: {
        args: {
          goal: {
            type: "textarea",
            label: "Goal",
            help: "What it should do, and when.",
            placeholder: "Every Friday, list the pull requests that wait for me.",
            required: true,
          },
        },
      },
      message: "Set up an automation for this goal: {{form.goal}}",
    },
  },
  issueToChange("gitlab-issue-to-mr", 55, "gitlab", "gitlab"),
  issueToChange("jira-issue-to-pr", 50, "jira", "github"),
  issueToChange("linear-issue-to-github-pr", 50, "linear", "github"),
  {
    id: "slack-channel-monitor",
    name: "Slack channel monitor",
    description: "Answers questions in a channel from what your repositories say.",
    category: "Communication",
    popularityRank: 50,
    triggers: ["event"],
    requires: {
      integrations: { slack: { message: "Connect Slack to read and answer messages." } },
    },
  },
  {
    id: "dependency-updates",
    name: "Dependency updates",
    description: "Opens one tested pull request a week with the updates that are safe to take.",
    category: "Maintenance",
    version: "1.0.0",
    popularityRank: 45,
    skill: "dependency-updates",
    requires: { integrations: {}, features: ["promptAutomations"] },
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: {
          repository: { ...githubRepository, help: "Whose dependencies to update." },
          model,
        },
        triggers: onSchedule("0 6 * * 1"),
      },
      prompt: [
        "Update the dependencies of {{form.repository}}. If your pull request of an earlier run is still open, continue that one.",
        "Take known vulnerabilities first, then patch and minor releases. Leave major releases out, and list them in the description with what they would break. Keep an update only if the build and the tests pass with it.",
        "If there is nothing to update, open nothing.",
      ].join("\n\n"),
    },
  },
  {
    id: "github-repo-monitor",
    name: "GitHub repository monitor",
    description: "Tells you each morning what in a repository waits for a person.",
    category: "Reporting",
    version: "1.0.0",
    popularityRank: 40,
    icon: "activity",
    requires: {
      integrations: { github: { message: "Connect GitHub to read issues and pull requests." } },
      features: ["promptAutomations"],
    },
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: { repository: githubRepository, model },
        triggers: onSchedule("0 7 * * 1-5"),
      },
      prompt:
        "Look through {{form.repository}} for what waits for a person: failing checks on the default branch, security alerts, pull requests without a review for two days, issues without an answer. Report at most ten lines, the most urgent first, each with a link and the next step. Change nothing.",
    },
  },
  {
    id: "github-delivery-watchdog",
    name: "GitHub delivery watchdog",
    description: "Finds out why a build or release failed, and opens an issue that explains it.",
    category: "Maintenance",
    version: "1.0.0",
    popularityRank: 40,
    icon: "circle-alert",
    requires: {
      integrations: { github: { message: "Connect GitHub to read logs and open issues." } },
      features: ["promptAutomations"],
    },
    diagram: flow("Workflow failed", "Agent reads the logs", "Issue with the cause"),
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: { repository: githubRepository, model },
        triggers: { event: { on: eventType("What starts a look.", "workflow_run.completed") } },
      },
      prompt: [
        "A workflow of {{form.repository}} has failed. Read the log of the first step that failed, and the commits since the last run that passed.",
        "Open an issue that names the cause, the commit it came with and the repair you propose. If an open issue tells the same, add to it only what is new. Say so if the failure is a passing one, such as a network time-out.",
      ].join("\n\n"),
      filter:
        "repository.full_name == '{{form.repository}}' && workflow_run.conclusion == 'failure'",
    },
  },
  issueToChange("jira-issue-to-gitlab-mr", 30, "jira", "gitlab"),
  issueToChange("jira-issue-to-bitbucket-pr", 30, "jira", "bitbucket"),
  issueToChange("linear-issue-to-gitlab-mr", 30, "linear", "gitlab"),
  issueToChange("linear-issue-to-bitbucket-pr", 30, "linear", "bitbucket"),
  {
    id: "github-stale-ci-pr-closer",
    name: "Stale pull request closer",
    description: "Closes pull requests whose checks have failed for weeks, after a warning.",
    category: "Maintenance",
    version: "1.0.0",
    popularityRank: 20,
    requires: {
      integrations: {
        github: { message: "Connect GitHub, or save a token as a secret.", required: false },
      },
      features: ["promptAutomations"],
    },
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: {
          repository: githubRepository,
          days: {
            type: "number",
            label: "Days",
            help: "How long the checks must have failed without a new commit.",
            required: true,
            default: 30,
            constraints: { min: 7, max: 365 },
          },
          githubTokenSecret: {
            type: "text",
            label: "Token secret",
            help: "Name of the secret that holds a GitHub token.",
            required: true,
            default: "GITHUB_TOKEN",
          },
        },
        triggers: onSchedule("0 5 * * 1"),
      },
      prompt: [
        "Look at the open pull requests of {{form.repository}} whose checks fail and that have had no new commit for {{form.days}} days. The environment variable {{form.githubTokenSecret}} holds a token for GitHub.",
        "If your warning stands there for seven days without an answer, close the pull request with a friendly sentence on how to reopen it. If there is no warning yet, write one. Never touch a pull request that carries a milestone or was opened by a bot for security updates, and never delete a branch.",
      ].join("\n\n"),
    },
  },
  {
    id: "engineering-weekly",
    name: "Engineering weekly",
    description: "Writes the week's report from the services that you have connected.",
    category: "Reporting",
    version: "1.0.0",
    requires: {
      integrations: {
        github: { message: "Adds merged pull requests.", required: false },
        gitlab: { message: "Adds merged merge requests.", required: false },
        bitbucket: { message: "Adds merged pull requests.", required: false },
        jira: { message: "Adds finished issues.", required: false },
        linear: { message: "Adds finished issues.", required: false },
        slack: { message: "Adds decisions from channels.", required: false },
      },
      features: ["promptAutomations"],
    },
    setup: {
      version: "1.0",
      mode: "direct",
      form: {
        args: {
          scope: {
            type: "textarea",
            label: "Scope",
            help: "Repositories, projects and channels to report on.",
            required: true,
          },
          model,
        },
        triggers: onSchedule("0 15 * * 5"),
      },
      prompt:
        "Write the engineering report of the last seven days for readers who did not follow along. Use every connected service that knows about these:\n{{form.scope}}\n\nThree parts: what is finished and who gains from it, what is under way, what is stuck and who can help. One line for each item, with its link. Leave out what you cannot support with a link.",
    },
  },
  {
    id: "incident-report",
    name: "Incident report",
    description: "Drafts the report when an incident is over, with its timeline and causes.",
    category: "Reporting",
    triggers: ["event"],
    requires: {
      integrations: { pagerduty: { message: "Connect PagerDuty to read incidents." } },
    },
  },
];
