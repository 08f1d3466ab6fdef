import type { ProcedureContract } from './define.ts';
import { destekDestekKaydet } from './tesvik/destek-destek.ts';
import { destekKatalogEkKaydet } from './tesvik/destek-katalog.ts';
import { destekSurumKaydet } from './tesvik/destek-surum.ts';

/** Contracts without a handler so far. Each moves to the registry with the service that binds it. */
export const upcomingContracts: readonly ProcedureContract[] = [
  destekSurumKaydet,
  destekDestekKaydet,
  destekKatalogEkKaydet,
];
