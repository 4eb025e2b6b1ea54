/** The plugins of the open conversation. */
export function PluginsModal(_props: { onClose: () => void }) {
  return null;
}
