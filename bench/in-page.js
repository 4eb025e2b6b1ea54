export const wait = (milliseconds) => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Does something and tells how long the page could not answer meanwhile, each time over 50 ms. */
export async function collectLongTasks(work) {
  const tasks = [];
  const observer = new PerformanceObserver((list) => tasks.push(...list.getEntries()));
  observer.observe({ type: "longtask" });
  await work();
  await wait(500);
  observer.disconnect();
  return tasks.map(({ duration }) => duration);
}
