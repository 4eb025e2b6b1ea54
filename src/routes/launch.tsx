import { useLocation } from "react-router";
import { LaunchScreen } from "#/components/features/launch/launch-screen.tsx";

export default function LaunchRoute() {
  const { search } = useLocation();
  // What the user has allowed for one link says nothing about the next.
  return <LaunchScreen key={search} search={search} />;
}
