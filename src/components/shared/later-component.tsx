import { type ComponentType, type ReactNode, useEffect, useState } from "react";

/**
 * A component whose code loads only once the rest of the page can be used; `lazy` would make it
 * compete. After `load` it shows at once.
 */
export function createLaterComponent<Props extends object>(
  read: () => Promise<ComponentType<Props>>,
) {
  let Loaded: ComponentType<Props> | undefined;
  const load = async () => (Loaded ??= await read());

  function Later({ fallback = null, ...props }: Props & { fallback?: ReactNode }) {
    const [Component, setComponent] = useState(() => Loaded);
    useEffect(() => {
      const show = () =>
        load().then(
          (component) => setComponent(() => component),
          (error: unknown) =>
            // The nearest error boundary tells the user.
            setComponent(() => {
              throw error;
            }),
        );
      // Lets the browser see to what is there already.
      const timer = setTimeout(() => void show());
      return () => clearTimeout(timer);
    }, []);
    return Component ? <Component {...(props as Props)} /> : fallback;
  }
  return Object.assign(Later, { load });
}
