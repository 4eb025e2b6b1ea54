export const INTEGRATION_CATALOG = [
  {
    id: "github",
    name: "GitHub",
    description: "Read and write repositories, issues and pull requests.",
    keywords: ["git", "issues", "pull requests"],
    categories: ["Code hosting"],
    popularityRank: 100,
    docsUrl: "https://docs.velquin.example/integrations/github",
    installHint: "Use a token that may read and write the repositories you work on.",
    iconBg: "var(--vq-color-tertiary)",
    logoUrl: "https://icons.velquin.example/github/fff",
    connectionOptions: [
      {
        id: "token",
        provider: "mcp",
        transport: { kind: "shttp", url: "https://github.mcp.velquin.example/mcp" },
        auth: {
          strategy: "bearer",
          credentialSecretName: "GITHUB_TOKEN",
          saveCredentialAsSecretByDefault: true,
          credentialLabel: "Access token",
          credentialPlaceholder: "Paste the token",
          credentialHelp:
            "[How to create a token](https://docs.velquin.example/integrations/github).",
        },
      },
      {
        id: "local",
        provider: "mcp",
        transport: {
          kind: "stdio",
          command: "npx",
          args: ["-y", "@velquin-samples/github-mcp"],
          serverName: "github",
          envFields: [
            { key: "GITHUB_TOKEN", label: "Access token", type: "password", required: true },
          ],
        },
        auth: { strategy: "none" },
      },
    ],
  },
  {
    id: "slack",
    name: "Slack",
    description: "Read channels and threads, and post messages.",
    keywords: ["chat", "messages"],
    categories: ["Communication"],
    popularityRank: 90,
    docsUrl: "https://docs.velquin.example/integrations/slack",
    installHint: "Invite the bot to every channel that it should see.",
    iconBg: "#4a154b",
    connectionOptions: [
      {
        id: "bot",
        provider: "mcp",
        transport: {
          kind: "stdio",
          command: "npx",
          args: ["-y", "@velquin-samples/slack-mcp"],
          serverName: "slack",
          envFields: [
            {
              key: "SLACK_BOT_TOKEN",
              label: "Bot token",
              type: "password",
              required: true,
              helperText:
                "[How to create a bot token](https://docs.velquin.example/integrations/slack).",
            },
            { key: "SLACK_TEAM_ID", label: "Team ID", required: false },
          ],
          argFields: [
            {
              key: "channels",
              label: "Channels",
              placeholder: "general random",
              required: false,
            },
          ],
        },
        auth: { strategy: "none" },
      },
    ],
  },
  {
    id: "linear",
    name: "Linear",
    description: "Read and update issues and projects.",
    keywords: ["issues", "tickets"],
    categories: ["Issue tracking"],
    popularityRank: 80,
    iconBg: "#5e6ad2",
    connectionOptions: [
      {
        id: "oauth",
        provider: "mcp",
        transport: { kind: "shttp", url: "https://linear.mcp.velquin.example/mcp" },
        auth: {
          strategy: "oauth2",
          oauth: { clientAuthentication: "basic", scopes: ["read", "write"] },
        },
      },
    ],
  },
  {
    id: "gitlab",
    name: "GitLab",
    description: "Read and write repositories, issues and merge requests.",
    keywords: ["git", "issues", "merge requests"],
    categories: ["Code hosting"],
    popularityRank: 70,
    installHint: "Change the address if your GitLab runs on a server of your own.",
    iconBg: "#fc6d26",
    connectionOptions: [
      {
        id: "headers",
        provider: "mcp",
        transport: {
          kind: "shttp",
          url: "https://gitlab.mcp.velquin.example/mcp",
          urlEditable: true,
          headerFields: [
            { key: "GITLAB_TOKEN", label: "Access token", type: "password", required: true },
          ],
        },
        auth: { strategy: "header" },
      },
    ],
  },
  {
    id: "jira",
    name: "Jira",
    description: "Read and update issues and boards.",
    keywords: ["issues", "tickets"],
    categories: ["Issue tracking"],
    popularityRank: 60,
    iconBg: "#0052cc",
    connectionOptions: [
      {
        id: "key",
        provider: "mcp",
        transport: { kind: "shttp", url: "https://jira.mcp.velquin.example/mcp" },
        auth: {
          strategy: "api_key",
          apiKeyHeaderName: "X-Api-Key",
          credentialSecretName: "JIRA_API_KEY",
          credentialLabel: "API key",
        },
      },
    ],
  },
  {
    id: "bitbucket",
    name: "Bitbucket",
    description: "Read and write repositories and pull requests.",
    keywords: ["git", "pull requests"],
    categories: ["Code hosting"],
    popularityRank: 50,
    iconBg: "#2684ff",
    connectionOptions: [
      {
        id: "key",
        provider: "mcp",
        transport: {
          kind: "sse",
          url: "https://bitbucket.mcp.velquin.example/sse",
          apiKeyOptional: true,
        },
        auth: { strategy: "bearer", credentialSecretName: "BITBUCKET_TOKEN" },
      },
    ],
  },
  {
    id: "atlassian-rovo",
    name: "Atlassian Rovo",
    description: "Search issues and pages across Jira and Confluence Cloud.",
    keywords: ["search", "wiki"],
    categories: ["Issue tracking"],
    popularityRank: 50,
    connectionOptions: [
      {
        id: "hosted",
        provider: "mcp",
        transport: { kind: "shttp", url: "https://rovo.mcp.velquin.example/mcp" },
        auth: {
          strategy: "oauth2",
          oauth: {
            authorizationUrl: "https://rovo.mcp.velquin.example/authorize",
            tokenUrl: "https://rovo.mcp.velquin.example/token",
            scopes: ["search"],
          },
        },
      },
    ],
  },
  {
    id: "team-wiki",
    name: "Team wiki",
    description: "Search your team's wiki. Needs a hosted sign-in, so it cannot be installed here.",
    categories: ["Knowledge"],
    connectionOptions: [
      {
        id: "hosted",
        provider: "mcp",
        transport: {
          kind: "stdio",
          command: "npx",
          args: ["-y", "@velquin-samples/wiki-mcp"],
          serverName: "team-wiki",
        },
        auth: {
          strategy: "oauth2",
          oauth: { authorizationUrl: "https://wiki.mcp.velquin.example/authorize" },
        },
      },
    ],
  },
  {
    id: "status-page",
    name: "Status page",
    description: "Read a public status page.",
    connectionOptions: [{ id: "http", provider: "openapi" }],
  },
];
