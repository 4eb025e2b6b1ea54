/** Stands for something whose name isn't known. */
export const shortenId = (id: string): string => id.slice(0, 8);
