export { NotBuiltYetScreen as default } from "#/components/shared/not-built-yet-screen.tsx";
