/*
 * Builds the data of the screen on duties to invest: one row per obligation, the issues found, the
 * next steps and a headline. Obligations and their investments are read first and assessed in one
 * call; each obligation then becomes a row, while its parameters and issues are gathered in two
 * shared lists. Duties without a full record and overstated records are added to the same issues.
 * The summary comes last because it is made from the finished list. The report on startup records
 * takes its part on duties from this view too.
 */
import type { YukumlulukView } from '#shared/contracts/tesvik/girisim/obligations.ts';
import { atOnce } from '#shared/data/steps.ts';
import type { ParameterReading } from '#shared/tesvik/arge/parameters.ts';
import { entriesOf, girisIssue, type IssueEntry } from '#shared/tesvik/girisim/issue.ts';
import {
  GIRIS_VC_BASE_LABELS,
  GIRIS_VC_REGIME_LABELS,
  GIRIS_VC_STATUS_LABELS,
  type VcStatus,
} from '#shared/tesvik/girisim/obligation-values.ts';
import { girisParamUsage } from '#shared/tesvik/girisim/parameters.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { listGirisVcInvestments, listGirisVcObligations } from '../../db/stores/tesvik/girisim/records.ts';
import { overstatedDuties, unrecordedDuties } from './arising.ts';
import { assessObligations } from './inputs.ts';
import { loadGirisParams, shownRecords, summaryOf, type ViewOptions } from './summary.ts';

/**
 * The codes kayitsiz and kaynak_fazla are the two that buildYukumlulukView raises itself, so these
 * keys have to stay equal to what it passes to girisIssue.
 */
const NEXT_VC = {
  hesaplanamiyor: 'Hesaplanamayan yıllar için kaynak tutarı ya da eksik yasal değeri girin.',
  eksik_yatirim: 'Eksik yatırılan yılın beyannamesinde düzeltme gerekip gerekmediğini değerlendirin.',
  yatirim_yaklasti: 'Eksik yatırımı son tarihten önce tamamlayın.',
  kayitsiz: 'İndirimden ya da istisnadan doğan yükümlülük için kayıt açın.',
  kaynak_fazla: 'Yükümlülük kaydının kaynak tutarını beyannamedeki indirim ya da istisnaya göre düzeltin.',
  yatirim_bekliyor: 'Yatırım yapılacak fonu ya da girişimi belirleyin.',
  elle_dayanak: 'Elle yazılan yükümlülük tutarının dayanağını yazın.',
  uygunluk_acik: 'Yatırımların uygunluğunu belgelerinden doğrulayın.',
  beyan_yili: 'Kazanç, beyan ve fon ayırma yıllarını kontrol edin.',
  fon_yili: 'Kazanç, beyan ve fon ayırma yıllarını kontrol edin.',
  odeme_tekrari: 'İki yükümlülükte sayılan ödemeyi bir kayıtta bırakın ya da belge numaralarını yazın.',
  erken_odeme: 'Fon ayırma yılından önceki ödemelerin sayılıp sayılmadığını teyit edin.',
} as const;

const SUBJECT = {
  noun: 'yükümlülük',
  steps: NEXT_VC,
  empty:
    'Yükümlü olabileceğiniz her yıl için kaynak tutarı (istisna kazanç ya da Ar-Ge indirimi) ve fon ayırma yılıyla bir kayıt açın.',
  quiet: 'Bekleyen işlem görünmüyor; yeni yılın beyannamesi sonrası yeni kayıt açmayı unutmayın.',
};

/** An archived obligation is shown, but the headline doesn't speak of it. */
function ownHeadline(rows: YukumlulukView['rows'], unrecorded: number): string | null {
  // This comes before the check for no rows: a company without any record can still have a year
  // whose relief gave rise to a duty, and must hear of that year rather than a general invitation.
  if (unrecorded)
    return `${unrecorded} yılın indirimi ya da istisnası yatırım yükümlülüğü doğurdu, ama kaydı yok ya da eksik.`;
  // Statuses of active obligations only, so a missed duty in the archive isn't counted below.
  const statuses = rows.filter(({ obligation }) => obligation.status === 'aktif').map(({ status }) => status);
  const count = (wanted: VcStatus) => statuses.filter((status) => status === wanted).length;
  // Looks at the rows, not at the active statuses: where all records are archived, this sentence
  // is skipped, both counts are 0 and the result is null.
  if (!rows.length)
    return 'Henüz girişim sermayesi yükümlülüğü kaydı yok; 4691 ya da 5746 kapsamında istisna / indirimden yararlanıyorsanız her yıl için bir kayıt açın.';
  // A missed duty outranks one that can't be computed: with one of each, only the missed one is
  // spoken of.
  const short = count('eksik_yerine_getirildi');
  if (short)
    return `${short} yılda yükümlülük eksik yerine getirilmiş görünüyor; vergi düzeltmesi riski var.`;
  const unknown = count('hesaplanamiyor');
  // Both numbers leave out the archive: of four rows with one archived and two active ones
  // unknown, it says 2 of 3. Null leaves the headline to the general summary.
  return unknown
    ? `${statuses.length} kaydın ${unknown} tanesinde yükümlülük hesaplanamıyor; eksik bilgi ya da parametre aşağıda yazılı.`
    : null;
}

export function buildYukumlulukView(db: Db, options: ViewOptions): YukumlulukView {
  const { today } = options;
  const shown = shownRecords(options);
  const obligations = listGirisVcObligations(db, shown);
  // Asks only for investments of the obligations just listed, so each of them finds its row below.
  const allInvestments = listGirisVcInvestments(db, {
    ...shown,
    obligationIds: obligations.map(({ id }) => id),
  });
  const investmentsOf = Map.groupBy(allInvestments, ({ obligationId }) => obligationId);
  const set = loadGirisParams(db);
  const results = assessObligations(obligations, allInvestments, set, today);
  const used: ParameterReading[] = [];
  const entries: IssueEntry[] = [];
  const rows = obligations.map((obligation) => {
    const investments = investmentsOf.get(obligation.id) ?? [];
    const assessed = results.get(obligation.id);
    if (!assessed) throw new Error('Every obligation is assessed.');
    // The readings and the verdicts on investments are taken out here, because the rest of the
    // result is spread into the row as it is.
    const { params, rows: counted, ...result } = assessed;
    used.push(...params);
    // An archived obligation keeps its row and its parameters, but its issues don't reach the
    // summary.
    if (obligation.status === 'aktif') entries.push(...entriesOf(obligation.companyId, result.issues));
    // An investment can be shown without having been assessed. It then has no verdict here and
    // falls back to not counted, with the archive as its reason.
    const verdicts = new Map(counted.map((row) => [row.id, row]));
    return {
      ...figuresToDto(result),
      obligation,
      regimeLabel: GIRIS_VC_REGIME_LABELS[obligation.regime],
      baseLabel: GIRIS_VC_BASE_LABELS[obligation.regime],
      statusLabel: GIRIS_VC_STATUS_LABELS[result.status],
      investments: investments.map((investment) => ({
        investment,
        counted: verdicts.get(investment.id)?.counted ?? false,
        reason: verdicts.get(investment.id)?.reason ?? 'Arşivdeki satır hesaba alınmadı.',
      })),
      params: girisParamUsage(params),
    };
  });
  // Looked up by company and not by obligation, since a duty without a record has no row to hang
  // on.
  const unrecorded = atOnce(unrecordedDuties(db, options.companyIds, { set, today }));
  for (const { companyId, text } of unrecorded)
    entries.push(...entriesOf(companyId, [girisIssue('kayitsiz', 'kritik', text)]));
  for (const { companyId, text } of atOnce(overstatedDuties(db, options.companyIds, today)))
    entries.push(...entriesOf(companyId, [girisIssue('kaynak_fazla', 'uyari', text)]));
  const summary = summaryOf(db, obligations, entries, SUBJECT);
  // The view's own sentence wins over the summary's. The return below spreads the summary first,
  // so that this headline replaces the one inside it.
  const headline = ownHeadline(rows, unrecorded.length) ?? summary.headline;
  return { asOf: today, ...summary, headline, params: girisParamUsage(used), rows };
}
