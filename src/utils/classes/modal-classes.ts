/**
 * Text styles for modal titles in three sizes, sharing one colour.
 */
export const modalTitleClassName = "text-xl leading-6 tracking-title font-medium text-modal-title";
export const modalTitleSmClassName = "text-sm font-medium text-modal-title";
export const modalTitleLgClassName = "text-lg font-medium text-modal-title";
