/*
 * Builds the view of deals, startup badges and employee shares. Records are read from the
 * database, assessed by the shared rules, and returned as rows with their own issues. Along the
 * way each assessment adds to two common lists, the legal parameters used and the issues of active
 * records, from which the parameter list and the summary are made at the end. Deductions and
 * shares are worked out company by company.
 */
import type { GirisimlerView } from '#shared/contracts/tesvik/girisim/operations.ts';
import type { ParameterReading } from '#shared/tesvik/arge/parameters.ts';
import { assessBadge, isRenewed, lacksBadgeOn } from '#shared/tesvik/girisim/badge.ts';
import { assessDeal } from '#shared/tesvik/girisim/deal.ts';
import { entriesOf, type GirisIssue, type IssueEntry } from '#shared/tesvik/girisim/issue.ts';
import { girisParamUsage } from '#shared/tesvik/girisim/parameters.ts';
import { assessShares } from '#shared/tesvik/girisim/share.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listGirisBadges, listGirisDeals, listGirisShares } from '../../db/stores/tesvik/girisim/records.ts';
import { badgeInput, dealInput } from './inputs.ts';
import { type DealDeduction, dealDeductions } from './investor-deductions.ts';
import { loadGirisParams, projectChoices, shownRecords, summaryOf, type ViewOptions } from './summary.ts';

/**
 * Next steps keyed by issue code; the summary receives this map together with the entries, so a
 * code without a sentence here has no step to offer.
 */
const NEXT_STARTUP = {
  kapanis_belgesi: 'Kapanan yatırımların belgelerini yazın.',
  donusum_kosulu: 'Dönüştürülebilir borcun koşullarını sözleşmeden yazın.',
  indirim_yolu: 'Yatırımcı indiriminin hangi yolla kullanılacağını seçin.',
  indirim_eksik: 'Yatırımcı indirimi için eksik bilgileri tamamlayın.',
  projede_kullanilmayan: 'Sağlanan sermayenin projede kullanımını belgeleyin.',
  belge_tarihi: 'Rozetin verildiği ya da bittiği tarihi belgeden yazın.',
  gecerlilik_parametresi: 'Rozetin geçerlilik süresini Parametreler ekranına girin.',
  bildirim_parametresi: 'Değişikliği bildirme süresini Parametreler ekranına girin.',
  rozet_bitti: 'Rozetin yenilenmesini portaldan takip edin.',
  rozet_bitiyor: 'Rozetin yenileme başvurusunu hazırlayın.',
  yenileme_gecti: 'Rozetin yenileme durumunu portaldan kontrol edin.',
  yenileme_yaklasti: 'Rozetin yenileme başvurusunu yapın.',
  bildirim_gecikti: 'Rozetteki değişikliği hemen bildirin ve tarihini yazın.',
  bildirim_bekliyor: 'Rozetteki değişikliği süresinde bildirin ve tarihini yazın.',
  rozet_yok: 'Payların verildiği günde geçerli teknogirişim rozetini kaydedin ya da istisnayı uygulamayın.',
  iktisap_tarihi: 'Payların iktisap tarihini yazın.',
  degerleme_dayanagi: 'Pay değerinin dayanağını yazın.',
  erken_satis: 'Erken satılan paylar için geri alınacak vergiyi bordroda değerlendirin.',
} as const;

/** A deal on this route whose deduction can't be told, or no longer fits, needs its user. */
function deductionIssue(label: string, result: DealDeduction | undefined): GirisIssue[] {
  // No result means no issue. With a value, only an `outdated` text raises one; without a value
  // the note does, and the empty fallback still yields a string, so an unknown deduction is
  // reported even when it has no note.
  const open = result && (result.deduction.value ? result.outdated : (result.deduction.note ?? ''));
  return typeof open === 'string'
    ? [{ code: 'indirim_eksik', severity: 'uyari', message: `${label}: ${open}` }]
    : [];
}

export function buildGirisimlerView(db: Db, options: ViewOptions): GirisimlerView {
  const { today } = options;
  const shown = shownRecords(options);
  const set = loadGirisParams(db);
  const params: ParameterReading[] = [];
  const entries: IssueEntry[] = [];
  // The row gets its issues whatever its status, but only active records feed the summary, so an
  // archived badge can show a problem without raising the headline.
  const tell = (
    { companyId, status }: { companyId: string; status: string },
    issues: readonly GirisIssue[],
  ) => {
    if (status === 'aktif') entries.push(...entriesOf(companyId, issues));
    return [...issues];
  };

  const deals = listGirisDeals(db, shown);
  const active = deals.filter(({ status }) => status === 'aktif');
  // Active deals are handed over together per company because they share a yearly cap: two of
  // 400,000 may yield 400,000 and 100,000. Archived deals are left out so that they don't use any
  // of it up.
  const deductions = new Map(
    [...Map.groupBy(active, ({ companyId }) => companyId)].flatMap(([companyId, own]) => [
      ...dealDeductions(db, companyId, own, { set, today }),
    ]),
  );
  const dealRows = deals.map((deal) => {
    // Undefined for an archived deal, whose row then carries a null deduction.
    const result = deductions.get(deal.id);
    if (result) params.push(...result.params);
    const issues = tell(deal, [...assessDeal(dealInput(deal)), ...deductionIssue(deal.label, result)]);
    return { deal, deduction: result ? figuresToDto(result) : null, issues };
  });
  const allBadges = listGirisBadges(db, shown);
  const badges = allBadges.map((badge) => {
    // Only active badges of the same company can count as a renewal. The list includes the badge
    // itself when it is active.
    const others = allBadges.filter(
      ({ companyId, status }) => companyId === badge.companyId && status === 'aktif',
    );
    const renewed = isRenewed(badgeInput(badge), others.map(badgeInput), set);
    const assessment = assessBadge(badgeInput(badge), set, today, renewed);
    params.push(...assessment.params);
    return { ...assessment, badge, issues: tell(badge, assessment.issues) };
  });
  const allShares = listGirisShares(db, shown);
  // Shares are assessed as a company's group, then looked up by id so that the rows keep the order
  // of the store.
  const assessed = new Map(
    [...Map.groupBy(allShares, ({ companyId }) => companyId)].flatMap(([companyId, own]) => {
      // A share is tested against the company's active badges on the day the rule asks about, not
      // today. An expired badge can thus still cover a share acquired while it was valid.
      const valid = allBadges.filter((badge) => badge.companyId === companyId && badge.status === 'aktif');
      return [...assessShares(own, set, (day) => lacksBadgeOn(valid.map(badgeInput), set, day))];
    }),
  );
  const shares = allShares.map((share) => {
    const assessment = assessed.get(share.id);
    // Guards the link between the two passes: `assessShares` has to return an entry for each share
    // it was given.
    if (!assessment) throw new Error('Every share is assessed.');
    params.push(...assessment.params);
    return { ...figuresToDto(assessment), share, issues: tell(share, assessment.issues) };
  });

  const records = [...deals, ...badges.map(({ badge }) => badge), ...shares.map(({ share }) => share)];
  // Has to come after the rows are built, since building them fills `entries` and `params`.
  return {
    asOf: today,
    ...summaryOf(db, records, entries, {
      noun: 'teknogirişim ve yatırımcı',
      steps: NEXT_STARTUP,
      empty: 'Bir yatırım, teknogirişim rozeti ya da çalışana verilen pay ekleyerek başlayın.',
      quiet: 'Bekleyen işlem görünmüyor; rozetin ve sözleşmelerin tarihlerini düzenli kontrol edin.',
    }),
    params: girisParamUsage(params),
    deals: dealRows,
    badges,
    shares,
    projects: projectChoices(db, options.companyIds),
  };
}
