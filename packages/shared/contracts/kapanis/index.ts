import { analizKapanisContracts } from './analiz-kapanis.ts';
import { karsilastirmaContracts } from './karsilastirma.ts';
import { nitelContracts } from './nitel.ts';

export const kapanisOperations = [
  ...analizKapanisContracts,
  ...nitelContracts,
  ...karsilastirmaContracts,
] as const;
