/*
 * Collects the account-risk rules into one list and shapes them for display. Each rule lives in
 * its own module by subject; ruleDto strips the scope and the evaluate function, adds the
 * severity's label and base points, and copies the lists so that a reader can't change the shared
 * rule through them. A rule that sets its own measures overrides the default, since it is spread
 * after it.
 */
import { HESAPRISK_SEVERITY_LABELS, HESAPRISK_SIDDET_PUANI } from '#shared/denetim/hesap-risk/scoring.ts';
import type { HesapRiskRule } from './rule.ts';
import { KASA_BANKA_TERCIHI, KASA_SISKINLIGI } from './rules/cash.ts';
import { DONEMSELLIK, GIDER_YOGUNLASMASI, KKEG_YOGUNLUGU } from './rules/expenses.ts';
import {
  HESAPLANAN_KDV_SATIS,
  PERSONEL_BORCU_BIRIKMIS,
  VERGI_SGK_BORCU_BIRIKMIS,
} from './rules/liabilities.ts';
import { DIGER_HESAP_SISKINLIGI, SIPARIS_AVANSI_BEKLEYEN } from './rules/open-items.ts';
import { AMORTISMAN_TUTARLILIGI, KARSILIK_FAZLASI, SUPHELI_ALACAK_KARSILIGI } from './rules/pairs.ts';
import { ORTAKLARA_BORC_ORTULU_SERMAYE, ORTAKLARDAN_ALACAK, SERMAYE_KAYBI } from './rules/partners.ts';
import { BANKA_ALACAK_BAKIYESI, TERS_BAKIYE } from './rules/reverse-balances.ts';
import {
  GECICI_HESAP_BAKIYESI,
  HAREKETSIZ_BAKIYE,
  HESAP_PLANI_DISI_KOD,
  VADESI_GECMIS_VERGI_368,
} from './rules/structure.ts';
import { ALICILAR_TAHSIL, SATICILAR_ODEME, STOK_BEKLEME } from './rules/working-capital.ts';

/**
 * A rule that is imported but not entered here is missing from the catalogue, and the order here
 * is the order in which the catalogue lists them.
 */
export const HESAP_RISK_RULES: readonly HesapRiskRule[] = [
  TERS_BAKIYE,
  BANKA_ALACAK_BAKIYESI,
  KASA_SISKINLIGI,
  KASA_BANKA_TERCIHI,
  ORTAKLARDAN_ALACAK,
  ORTAKLARA_BORC_ORTULU_SERMAYE,
  DIGER_HESAP_SISKINLIGI,
  GECICI_HESAP_BAKIYESI,
  SUPHELI_ALACAK_KARSILIGI,
  KARSILIK_FAZLASI,
  AMORTISMAN_TUTARLILIGI,
  KKEG_YOGUNLUGU,
  GIDER_YOGUNLASMASI,
  HESAPLANAN_KDV_SATIS,
  VERGI_SGK_BORCU_BIRIKMIS,
  VADESI_GECMIS_VERGI_368,
  PERSONEL_BORCU_BIRIKMIS,
  ALICILAR_TAHSIL,
  STOK_BEKLEME,
  SATICILAR_ODEME,
  SIPARIS_AVANSI_BEKLEYEN,
  DONEMSELLIK,
  SERMAYE_KAYBI,
  HAREKETSIZ_BAKIYE,
  HESAP_PLANI_DISI_KOD,
];

/** A rule as its users read it. */
export const ruleDto = ({
  scope: _scope,
  evaluate: _evaluate,
  treatment,
  documents,
  related,
  ...rule
}: HesapRiskRule) => ({
  measures: 'hesap' as const,
  ...rule,
  severityLabel: HESAPRISK_SEVERITY_LABELS[rule.severity],
  basePoints: HESAPRISK_SIDDET_PUANI.value[rule.severity],
  treatment: [...treatment],
  documents: [...documents],
  related: [...related],
  verificationStatus: 'DOGRULANMALI' as const,
});

/**
 * Builds fresh objects on each call.
 */
export const hesapRiskCatalog = () => HESAP_RISK_RULES.map(ruleDto);
