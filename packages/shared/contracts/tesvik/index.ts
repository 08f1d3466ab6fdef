import { dovizContracts } from './doviz-islemler.ts';

export const tesvikOperations = [...dovizContracts] as const;
