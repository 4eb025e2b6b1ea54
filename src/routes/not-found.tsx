export { NotFoundScreen as default } from "#/components/shared/not-found-screen.tsx";
