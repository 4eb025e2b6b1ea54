export { ComingSoonPage as default } from "#/components/features/extensions/coming-soon-page.tsx";
