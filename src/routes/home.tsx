export { HomeScreen as default } from "#/components/features/home/home-screen.tsx";
