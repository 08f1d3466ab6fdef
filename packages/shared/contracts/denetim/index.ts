import { analizBeneishContracts } from './analiz-beneish.ts';
import { bulguContracts } from './bulgu.ts';
import { analizGelismisStres } from './stres.ts';

export const denetimOperations = [...analizBeneishContracts, analizGelismisStres, ...bulguContracts] as const;
