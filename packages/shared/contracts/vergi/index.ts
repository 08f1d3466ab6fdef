import { muhasebeContracts } from './muhasebe.ts';

export const vergiOperations = [...muhasebeContracts] as const;
