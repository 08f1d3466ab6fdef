import { analizBeneishContracts } from './analiz-beneish.ts';

export const denetimOperations = [...analizBeneishContracts] as const;
