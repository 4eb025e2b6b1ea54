// @vitest-environment jsdom
import { expect, test, vi } from "vitest";
import { useHomeStore } from "./home-store.ts";

test("the latest three repositories are kept, each account's and git host's own", () => {
  const { addRecentRepository } = useHomeStore.getState();
  const add = (id: string, git_provider_id?: number, git_provider = "github") =>
    addRecentRepository("one", { id, full_name: id, git_provider, git_provider_id });
  const kept = () =>
    useHomeStore
      .getState()
      .recentRepositories["one"]?.map(({ id, git_provider_id, git_provider }) =>
        [git_provider, git_provider_id, id].join(" "),
      );
  // Adding "2" again moves it to the front instead of listing it twice. The missing provider id
  // joins as an empty string, hence the two spaces.
  add("3");
  add("2");
  add("1", 1);
  add("2");
  expect(kept()).toEqual(["github  2", "github 1 1", "github  3"]);
  // The same id under account 2 is another repository, so "3" drops out as the fourth.
  add("1", 2);
  add("2", undefined, "gitlab");
  expect(kept()).toEqual(["gitlab  2", "github 2 1", "github  2"]);
  expect(localStorage.getItem("home-store")).toContain("gitlab");
});

test("forgetting what isn't there tells nobody", () => {
  const onChange = vi.fn<() => void>();
  useHomeStore.subscribe(onChange);
  useHomeStore.getState().clearRepositorySelection("cloud");
  // The action returns the state it was given, and zustand calls no listener for an identical
  // state.
  expect(onChange).not.toHaveBeenCalled();
});
