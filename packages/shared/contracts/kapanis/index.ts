import { analizKapanisContracts } from './analiz-kapanis.ts';

export const kapanisOperations = [...analizKapanisContracts] as const;
