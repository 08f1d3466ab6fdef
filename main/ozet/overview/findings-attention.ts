/*
 * Summarises open findings for the home screen: counts by severity and a short list with readable
 * labels. The user's readable source types are settled first, and one filter built from them feeds
 * both the counting and the listing, so neither can show what the other must hide. Company names
 * are then fetched together for the listed rows.
 */
import {
  BULGU_KAYNAK_ADLARI,
  BULGU_ONEM_ADLARI,
  BULGU_TUR_GRUBU_ADLARI,
  erisilebilirKaynakTurleri,
} from '#shared/bulgu/labels.ts';
import type { FindingsAttention } from '#shared/contracts/ozet/ozet.ts';
import {
  countFindings,
  type FindingsFilter,
  listAttentionFindings,
  listTopOpenFindings,
} from '../../db/stores/bulgu/findings.ts';
import { listCompanies } from '../../db/stores/sirket/companies.ts';
import { getFiscalPeriod } from '../../db/stores/sirket/periods.ts';
import type { HandlerContext } from '../../router/context.ts';

const BUGUN_DIKKAT_SATIR_SAYISI = 5;

/**
 * One shared object is returned to callers, so changing it in place would alter later answers.
 */
const NONE: FindingsAttention = { sayi: 0, kritik: 0, yuksek: 0, acikToplam: 0, ilk: [] };

/** The open findings of the modules that the user may read. `tumOnemler` also lists those that aren't urgent. */
export function bulguDikkatOzeti(
  ctx: HandlerContext,
  where: FindingsFilter,
  { tumOnemler = false } = {},
): FindingsAttention {
  const { db } = ctx;
  // A missing list means no restriction, unlike an empty one, which ends the function below.
  const sourceTypes = erisilebilirKaynakTurleri(ctx.requireUser());
  // The store would read an empty list as no filter.
  if (sourceTypes?.length === 0) return NONE;
  // The caller's filter is spread first, so it can't override the readable sources or the limit to
  // active companies.
  const filter = { ...where, sourceTypes, yalnizAktifSirket: true };
  const counts = countFindings(db, { ...filter, statuses: ['acik'] });
  // Without an argument it adds up all severities. With 2 critical, 3 high and 4 others, `sayi` is
  // 5 and `acikToplam` is 9.
  const countOf = (wanted?: string) =>
    counts.reduce((sum, { severity, count }) => sum + (!wanted || severity === wanted ? count : 0), 0);
  // The option changes only which findings are listed; the counts stay the same.
  const listed = (tumOnemler ? listTopOpenFindings : listAttentionFindings)(
    db,
    filter,
    BUGUN_DIKKAT_SATIR_SAYISI,
  );
  // Findings that belong to no company drop out here and get a null name below.
  const companyIds = listed.flatMap(({ companyId }) => companyId ?? []);
  const names = new Map<string | null, string>(
    listCompanies(db, { companyIds }).map(({ id, name }) => [id, name]),
  );
  return {
    sayi: countOf('kritik') + countOf('yuksek'),
    kritik: countOf('kritik'),
    yuksek: countOf('yuksek'),
    acikToplam: countOf(),
    ilk: listed.map(({ id, title, severity, sourceType, groupCode, companyId, periodId }) => ({
      id,
      title,
      severity,
      severityLabel: BULGU_ONEM_ADLARI[severity] ?? severity,
      sourceTypeLabel: BULGU_KAYNAK_ADLARI[sourceType] ?? sourceType,
      groupLabel: BULGU_TUR_GRUBU_ADLARI[groupCode] ?? groupCode,
      companyName: names.get(companyId) ?? null,
      periodLabel: (periodId && getFiscalPeriod(db, periodId)?.label) ?? null,
    })),
  };
}
