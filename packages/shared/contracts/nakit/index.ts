import { taskContracts } from './tasks.ts';

export const nakitOperations = [...taskContracts] as const;
