import { kurulusContracts } from './kurulus.ts';

export const tesvikOperations = [...kurulusContracts] as const;
