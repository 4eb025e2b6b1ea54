export { default } from "./factory-detail.tsx";
