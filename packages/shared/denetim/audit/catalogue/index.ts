/*
 * Joins the groups into one flat list and indexes it by code; the position of a group in the array
 * sets the order of the findings.
 */
import { DEGERLEME, HESAP } from './accounts.ts';
import { GIDER, SATIS, SEKTOR } from './books.ts';
import { IZAHA, KASIF, UYUM } from './conduct.ts';
import { DAVRANIS, HATALI_BEYAN, HATALI_BILDIRIM, KARSILASTIRMALI } from './declarations.ts';
import { KURGAN_SORU, VERGI_RISKI } from './derived.ts';
import { ORTULU_KAZANC, ORTULU_SERMAYE, TRANSFER } from './related-parties.ts';
import type { AuditScenario } from './scenario.ts';
import { KURGAN_TEDARIKCI } from './suppliers.ts';
import { IADE, KDV } from './vat.ts';

/** In the order of evaluation, which is that of the findings. */
export const AUDIT_SCENARIOS: readonly AuditScenario[] = [
  SEKTOR,
  GIDER,
  SATIS,
  ORTULU_KAZANC,
  ORTULU_SERMAYE,
  HATALI_BEYAN,
  HATALI_BILDIRIM,
  KARSILASTIRMALI,
  DEGERLEME,
  DAVRANIS,
  HESAP,
  VERGI_RISKI,
  KURGAN_SORU,
  KURGAN_TEDARIKCI,
  TRANSFER,
  KDV,
  IADE,
  KASIF,
  IZAHA,
  UYUM,
].flat();

/**
 * Codes must be unique: with a duplicate, the Map keeps the later row while the list still holds
 * both.
 */
export const AUDIT_SCENARIO_BY_CODE: ReadonlyMap<string, AuditScenario> = new Map(
  AUDIT_SCENARIOS.map((row) => [row.code, row]),
);
