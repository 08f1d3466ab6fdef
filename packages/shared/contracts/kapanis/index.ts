import { analizKapanisContracts } from './analiz-kapanis.ts';
import { nitelContracts } from './nitel.ts';

export const kapanisOperations = [...analizKapanisContracts, ...nitelContracts] as const;
