/*
 * Passes the address's user_code to the verification page, or null when it is absent.
 */
import { useSearchParams } from "react-router";
import { DeviceVerifyPage } from "#/components/features/device-verify/device-verify-page.tsx";

export default function DeviceVerifyRoute() {
  const [query] = useSearchParams();
  return <DeviceVerifyPage userCode={query.get("user_code")} />;
}
