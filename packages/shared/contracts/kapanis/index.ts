/*
 * Joins the contract lists of this folder into one tuple; `analizGelismisYatayDikey` is added by
 * itself because its module exports a lone contract and no list.
 */
import { analizKapanisContracts } from './analiz-kapanis.ts';
import { grupContracts } from './grup.ts';
import { konsolidasyonContracts } from './konsolidasyon.ts';
import { kurDegerlemeContracts } from './kur-degerleme.ts';
import { nitelContracts } from './nitel.ts';
import { analizGelismisYatayDikey } from './yatay-dikey.ts';

export const kapanisOperations = [
  ...analizKapanisContracts,
  ...nitelContracts,
  ...kurDegerlemeContracts,
  ...konsolidasyonContracts,
  ...grupContracts,
  analizGelismisYatayDikey,
] as const;
