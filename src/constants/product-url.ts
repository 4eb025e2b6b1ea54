/** Where the product is found on the web: settings of the build. */
export const PRODUCT_URL = {
  PRODUCTION: import.meta.env.VITE_CLOUD_ADDRESS ?? "https://cloud.velquin.example",
};
const DOCUMENTATION_URL =
  import.meta.env.VITE_DOCUMENTATION_ADDRESS ?? "https://docs.velquin.example";

/** Lists the keys for the product's own language models. */
export const CLOUD_API_KEYS_URL = `${PRODUCT_URL.PRODUCTION}/settings/api-keys`;
export const API_KEY_GUIDE_URL = `${DOCUMENTATION_URL}/usage/local-setup#getting-an-api-key`;
