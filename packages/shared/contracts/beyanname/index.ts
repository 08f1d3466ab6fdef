import { mutabakatContracts } from './mutabakat.ts';

export const beyannameOperations = [...mutabakatContracts] as const;
