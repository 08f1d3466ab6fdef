import { analizBeneishContracts } from './analiz-beneish.ts';
import { analizGelismisStres } from './stres.ts';

export const denetimOperations = [...analizBeneishContracts, analizGelismisStres] as const;
