const VERIFY_PATH = "/oauth/device/verify-authenticated";

/** Signs a program in as the user of the cloud that serves the page. False when the cloud refuses. */
export async function approveDevice(userCode: string): Promise<boolean> {
  const response = await fetch(VERIFY_PATH, {
    method: "POST",
    credentials: "include",
    headers: { "Content-Type": "application/x-www-form-urlencoded" },
    body: `user_code=${encodeURIComponent(userCode)}`,
  });
  return response.ok;
}
