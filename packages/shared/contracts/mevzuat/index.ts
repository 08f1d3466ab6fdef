import { mevzuatAnalizContracts } from './analiz.ts';

/** One line for each part of the service, in alphabetical order. */
export const mevzuatOperations = [...mevzuatAnalizContracts] as const;
