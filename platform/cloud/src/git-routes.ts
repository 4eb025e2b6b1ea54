/*
 * Answers searches for repositories, owners and branches from the list in the shared state, and
 * hands out its relay entry. Each search narrows the repositories by provider first, then by the
 * other query values, and cuts the result into pages last. The state is read anew on each request,
 * so changes to it show at once.
 */
import { jsonRoute } from "../../server-kit/src/http/json-route.ts";
import { pageFrom } from "../../server-kit/src/http/page-from.ts";
import { ApiError, type Route } from "../../server-kit/src/http/route.ts";
import type { CloudState, Repository } from "./cloud-state.ts";

/**
 * For a provider outside this list the search for installations gives an empty page, not an error.
 */
const WITH_INSTALLATIONS = ["github", "bitbucket", "bitbucket_data_center", "azure_devops"];

/** What the user's git providers hold. Each owner of repositories counts as an installation. */
export function gitRoutes(state: CloudState): Route[] {
  // The provider must match exactly, while git_provider_id narrows the result only if it is given.
  const find = (query: URLSearchParams): Repository[] => {
    const providerId = query.get("git_provider_id");
    return state.repositories.filter(
      ({ git_provider, git_provider_id }) =>
        git_provider === query.get("provider") && (!providerId || git_provider_id === providerId),
    );
  };
  // Looks only among the repositories of the wanted provider, so two providers may hold the same
  // full name.
  const findOne = (query: URLSearchParams): Repository => {
    const found = find(query).find(({ full_name }) => full_name === query.get("repository"));
    if (!found) throw new ApiError(404, "Repository not found");
    return found;
  };
  // The owner is all that stands before the first slash: mock-team/tools/deploy gives mock-team.
  const ownerOf = ({ full_name }: Repository) => full_name.replace(/\/.*/, "");
  const matches = (name: string, query: URLSearchParams) =>
    name.toLowerCase().includes((query.get("query") ?? "").toLowerCase());

  return [
    jsonRoute("GET", "/api/v1/git/repositories/search", ({ query }) => {
      const installation = query.get("installation_id");
      const found = find(query)
        .filter((repository) => !installation || ownerOf(repository) === installation)
        .filter(({ full_name }) => matches(full_name, query));
      const { items, next_page_id } = pageFrom(found, query, 100);
      return { items: items.map(withoutBranches), next_page_id };
    }),
    jsonRoute("GET", "/api/v1/git/installations/search", ({ query }) => {
      const hasSome = WITH_INSTALLATIONS.includes(query.get("provider") ?? "");
      // The set names an owner once, however many repositories it has.
      const owners = new Set(hasSome ? find(query).map(ownerOf) : []);
      return pageOfNames([...owners], query, 100);
    }),
    jsonRoute("GET", "/api/v1/git/branches/search", ({ query }) => {
      const names = findOne(query).branches.filter((name) => matches(name, query));
      const { items, next_page_id } = pageOfNames(names, query, 30);
      return { items: items.map((name) => ({ name })), next_page_id };
    }),
    jsonRoute("GET", "/api/v1/git/repositories/details", ({ query }) => ({
      main_branch: findOne(query).main_branch,
    })),
    jsonRoute("GET", "/api/v1/gitlab-relay/availability", () => state.relay),
  ];
}

function withoutBranches(repository: Repository) {
  // Taking branches out makes a new object, so the repository in the state keeps them for the
  // branch search.
  const { branches: _, ...shown } = repository;
  return shown;
}

function pageOfNames(names: string[], query: URLSearchParams, usualLimit: number) {
  // Names are wrapped into objects with an id for pageFrom and unwrapped afterwards.
  const asItems = names.map((id) => ({ id }));
  const { items, next_page_id } = pageFrom(asItems, query, usualLimit);
  return { items: items.map(({ id }) => id), next_page_id };
}
