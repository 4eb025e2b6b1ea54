export { default } from "./conversation.tsx";
