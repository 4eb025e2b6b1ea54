import { useEffect, useEffectEvent, useMemo, useRef, useState } from "react";
import { useSearchParams } from "react-router";
import {
  parseSkillFilters,
  type SkillFilters,
  skillFiltersToSearchParams,
} from "./skill-filters.ts";

/** So that not every letter of a search gets into the address. */
const SEARCH_URL_DEBOUNCE_MS = 300;

/** The filters of the page. Its address keeps them, for links and for the way back. */
export function useSkillFilters() {
  const [parameters, setParameters] = useSearchParams();
  const inAddress = useMemo(() => parseSkillFilters(parameters), [parameters]);
  const [query, setQuery] = useState(inAddress.query);
  const writtenQuery = useRef(inAddress.query);
  const filters = useMemo<SkillFilters>(() => ({ ...inAddress, query }), [inAddress, query]);

  function write(next: SkillFilters, options?: { replace: boolean }) {
    writtenQuery.current = next.query;
    setParameters(skillFiltersToSearchParams(next), options);
  }

  const writeQuery = useEffectEvent(() => write(filters, { replace: true }));
  useEffect(() => {
    if (query === inAddress.query) return;
    const timer = setTimeout(() => writeQuery(), SEARCH_URL_DEBOUNCE_MS);
    return () => clearTimeout(timer);
  }, [query, inAddress.query]);

  // The user has come here by a link, or gone back.
  useEffect(() => {
    if (inAddress.query === writtenQuery.current) return;
    writtenQuery.current = inAddress.query;
    setQuery(inAddress.query);
  }, [inAddress.query]);

  return {
    filters,
    setQuery,
    /** A step that the user can take back. */
    setFacets: (next: SkillFilters) => write(next),
  };
}
