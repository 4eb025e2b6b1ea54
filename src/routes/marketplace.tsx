export { MarketplaceRoute as default } from "#/components/features/extensions/marketplace/marketplace-route.tsx";
