/** Where releases are published: settings of the build. What is not set is neither asked nor offered. */
export const PACKAGE_REGISTRY_ADDRESS: string = import.meta.env.VITE_PACKAGE_REGISTRY ?? "";
export const CONTAINER_REGISTRY_HOST: string = import.meta.env.VITE_CONTAINER_REGISTRY ?? "";
export const RELEASE_NOTES_ADDRESS: string = import.meta.env.VITE_RELEASE_NOTES ?? "";

/** The web app of Velquin Cloud, where its users have their account. */
export const PRODUCT_URL: { PRODUCTION: string } = {
  PRODUCTION: import.meta.env.VITE_PRODUCT_URL || "https://cloud.velquin.example",
};
