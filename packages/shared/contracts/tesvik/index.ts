import { dovizContracts } from './doviz-islemler.ts';
import { kurulusContracts } from './kurulus.ts';

export const tesvikOperations = [...dovizContracts, ...kurulusContracts] as const;
