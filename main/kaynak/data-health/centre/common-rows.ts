// The rows that every company has, whatever its books.

import { LIMIT_SOURCE_LABELS } from '#shared/banka/kayit/vocabulary.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { addMonths, monthEnd, monthOf } from '#shared/dates/months.ts';
import { KAYNAK_PROGRAM_LABELS } from '#shared/kaynak/programs.ts';
import { STATEMENT_FORMAT_LABELS } from '#shared/nakit/ekstre/vocabulary.ts';
import { formatDate, formatMonth } from '#shared/text/dates.ts';
import type { Db } from '../../../db/connection.ts';
import { findById } from '../../../db/history/save.ts';
import { sourceProfiles } from '../../../db/schema/index.ts';
import { listBankLimits } from '../../../db/stores/banka/bank-limits.ts';
import { listProducts } from '../../../db/stores/banka/products.ts';
import { activeLedgers, periodLedgers } from '../../../db/stores/belge/current-ledger.ts';
import type { DataSourceRow } from '../../../db/stores/kaynak/data-sources.ts';
import {
  lastArrivals,
  listSourceSyncs,
  listTrialBalanceSyncs,
} from '../../../db/stores/kaynak/source-syncs.ts';
import { listStatementsTouching } from '../../../db/stores/nakit/bank-statements.ts';
import { companyYears } from '../../../db/stores/sirket/fiscal-years.ts';
import { listStoredReports } from '../../../yedek/legacy/reports.ts';
import { profileOf } from '../../profiles/profile.ts';
import {
  action,
  countText,
  joinParts,
  latestBy,
  programAction,
  type RowBody,
  type RowContext,
  SOURCES_SCREEN,
  sourceOfPeriod,
} from './row-parts.ts';

/**
 * Gives a falsy value when either date is missing, which `joinParts` then leaves out.
 */
const rangeText = (
  lead: string,
  { periodStart, periodEnd }: Record<'periodStart' | 'periodEnd', string | null>,
) => periodStart && periodEnd && `${lead} ${formatDate(periodStart)}–${formatDate(periodEnd)}`;

/** Months that were over when the last statement came, and that no statement touches. */
function monthsWithoutStatement(
  { db, companyId, period }: RowContext,
  statements: ReturnType<typeof listStatementsTouching>,
): string[] {
  // The local day on which each statement was saved, not the days it covers. ISO dates sort as
  // text, so the last entry is the latest arrival.
  const came = statements.map(({ createdAt }) => localDateIso(new Date(createdAt))).sort();
  const { beganOn } = companyYears(db, companyId);
  const missing: string[] = [];
  // Starts at the later of the company's beginning and the period's start. A company begun on
  // 2025-03-10 is not asked for January and February of 2025.
  let month = monthOf(beganOn && beganOn > period.startDate ? beganOn : period.startDate);
  // A month is due once its last day lies within the period and before the latest arrival. If that
  // was on 2025-04-10, March is still checked but April is not. One day in common is enough to
  // cover a month: 3 to 29 January covers January. A statement without both dates counts as
  // covering every month, so no gap is reported on a guess.
  for (
    ;
    monthEnd(month) <= period.endDate && monthEnd(month) < (came.at(-1) ?? '');
    month = addMonths(month, 1)
  )
    if (
      !statements.some(
        ({ periodStart, periodEnd }) =>
          !periodStart || !periodEnd || (periodStart <= monthEnd(month) && periodEnd >= `${month}-01`),
      )
    )
      missing.push(month);
  return missing;
}

/**
 * Rates the period's bank statements: none gives 'eksik', a due month without one gives 'kismi',
 * otherwise 'var'.
 */
export function bankStatementRow(context: RowContext): RowBody {
  const { db, companyId, period } = context;
  const statements = listStatementsTouching(db, companyId, { from: period.startDate, to: period.endDate });
  // The one saved last, which need not be the one that covers the latest days.
  const latest = latestBy(statements, ({ createdAt }) => createdAt);
  const actions = [action('dosya', 'Ekstre ve Mutabakat', '/nakit/ekstre')];
  // The derivation block tells the user that a file is needed here and that trying again would not
  // help.
  if (!latest)
    return {
      status: 'eksik',
      detail: 'Bu dönemi kapsayan banka ekstresi yüklenmedi.',
      actions,
      turetme: {
        durum: 'kaynak_gerekir',
        metin: 'Banka hareketleri mizandan türetilemez.',
        yenidenDene: false,
        gerekenKaynak: 'Banka ekstresi dosyası',
      },
    };
  const missing = monthsWithoutStatement(context, statements);
  // Months were collected in calendar order, so the first is the earliest gap. It is undefined
  // when there is none, and then both the status and the text follow from that.
  const [first] = missing;
  return {
    status: first ? 'kismi' : 'var',
    detail: joinParts(
      countText(statements.length, 'ekstre'),
      rangeText('son ekstre', latest),
      first && `${missing.length} ayın ekstresi yok (ilki ${formatMonth(first)})`,
    ),
    updatedAt: latest.updatedAt,
    sourceLabel: `${STATEMENT_FORMAT_LABELS[latest.format]} ekstresi`,
    actions,
  };
}

/**
 * Looks at the company's active limits and products as they stand now. The period plays no part,
 * so the row is the same for each of the company's periods.
 */
export function limitRiskRow({ db, companyId }: RowContext): RowBody {
  const active = { companyIds: [companyId], statuses: ['aktif'] } as const;
  const [limits, risks] = [listBankLimits(db, active), listProducts(db, active)];
  const actions = [
    action('ekran', 'Limit ve Findeks', '/banka/limit-ve-findeks'),
    action('ekran', 'Ürün Bazlı Riskler', '/banka/urun-riskleri'),
  ];
  // The latest change across both lists. Being undefined, it also shows that both are empty.
  const changed = latestBy([...limits, ...risks], ({ updatedAt }) => updatedAt);
  if (!changed) return { status: 'eksik', detail: 'Limit, Findeks ve ürün riski kaydı yok.', actions };
  // Chosen by report date and from the limits alone, so it can be another record than the last one
  // changed. With products but no limits the row has no source label.
  const report = latestBy(limits, ({ reportDate }) => reportDate);
  return {
    status: limits.length && risks.length ? 'var' : 'kismi',
    detail: joinParts(
      countText(limits.length, 'limit kaydı') ?? 'Limit ve Findeks kaydı yok',
      countText(risks.length, 'ürün riski') ?? 'ürün riski kaydı yok',
    ),
    updatedAt: changed.updatedAt,
    sourceLabel: report
      ? `${LIMIT_SOURCE_LABELS[report.source]} · rapor tarihi ${formatDate(report.reportDate)}`
      : null,
    actions,
  };
}

/**
 * False for a source without a profile, and for one whose profile maps no customer moves: a sync
 * from it could not fill the ledger.
 */
function mapsCustomerMoves(db: Db, { profileId }: DataSourceRow): boolean {
  const profile = profileId ? findById({ db }, sourceProfiles, profileId) : undefined;
  return Boolean(profile && profileOf(profile)?.mapping?.customerMoves);
}

export function ledgerRow({ db, companyId, period, ready }: RowContext): RowBody {
  const ledgers = periodLedgers(db, companyId, period.id);
  // Narrows the ready sources before one is chosen for the period. The source offered here can
  // therefore differ from `primary`, which may not map customer moves.
  const readers = ready.filter((one) => mapsCustomerMoves(db, one));
  const source = sourceOfPeriod(db, readers, period);
  const actions = [
    action('dosya', 'Cari Yaşlandırma ve Adat', '/musteri/cari-yaslandirma'),
    ...(source ? [programAction(source, period)] : []),
  ];
  const [newest] = ledgers;
  // Read for the whole company, so that a ledger loaded for other days can be named when the
  // period has none.
  const [ofOtherDays] = activeLedgers(db, companyId);
  // Must come before the general case below, which would tell a user who has already loaded a
  // ledger that there is none.
  if (!newest && ofOtherDays)
    return {
      status: 'eksik',
      detail: joinParts('Bu dönemin muavini yok', rangeText('son yüklenen muavin', ofOtherDays.batch)),
      actions,
    };
  if (!newest)
    return {
      status: 'eksik',
      detail:
        'Muavin yok. Muavin, muhasebe programından aktarılan yevmiyeden türetilir; program bağlantınız yoksa Cari Yaşlandırma ve Adat ekranındaki "Muavin yükle" ile Excel dosyasını seçin.',
      actions,
    };
  const detail = joinParts(
    countText(ledgers.length, 'muavin yüklemesi'),
    rangeText('son muavin', newest.batch),
  );
  return { status: 'var', detail, updatedAt: newest.batch.updatedAt, sourceLabel: newest.fileName, actions };
}

/**
 * Falls back from the ready source to an untested one of the same period, so the row can say what
 * is still to be done with it.
 */
export function sourceRow({ db, period, sources, primary }: RowContext): RowBody {
  const shown = primary ?? sourceOfPeriod(db, sources, period);
  const [ofOtherYear] = sources;
  // Sources exist, but none fits this period. That is 'kismi' rather than 'eksik': the program is
  // known and just this year's database is not connected.
  if (!shown && ofOtherYear)
    return {
      status: 'kismi',
      detail: joinParts(
        KAYNAK_PROGRAM_LABELS[ofOtherYear.program],
        `${period.label} döneminin veri tabanı bağlı değil; üst çubuktaki şirket seçicisinden “Muhasebe programından / yedekten ekle” ile bağlayın`,
      ),
      actions: [programAction(undefined, period, 'Kaynaklar')],
    };
  if (!shown)
    return {
      status: 'eksik',
      detail:
        'Muhasebe programına bağlantı kurulmadı. Program kullanmıyorsanız mizanı dosyadan yükleyebilirsiniz.',
      actions: [programAction(undefined, period, 'Kaynaklar')],
    };
  // The most recent run alone decides whether the connection counts as failing. An earlier failure
  // is forgotten once a later run ends otherwise.
  const [sync] = listSourceSyncs(db, shown.id, 1);
  const failed = sync?.status === 'hata';
  // A ready source is 'var' even before its first sync, with a note in the detail. A failed last
  // run or an unfinished connection test makes it 'kismi'. After a failure the date is that of the
  // last arrival, or null if nothing ever came. Otherwise it is the first one known of: end of the
  // run, its start, the last test, the last change of the source. An unready source opens without
  // the sync view, because it must first pass its test.
  return {
    status: primary && !failed ? 'var' : 'kismi',
    detail: joinParts(
      KAYNAK_PROGRAM_LABELS[shown.program],
      shown.databaseName ?? shown.host,
      primary
        ? !sync && 'henüz senkron yapılmadı'
        : 'bağlantı testi tamamlanmadı veya salt okunur doğrulanmadı',
      failed && `son senkron başarısız (${formatDate(localDateIso(new Date(sync.startedAt)))})`,
    ),
    updatedAt: failed
      ? (lastArrivals(db, [shown.id]).get(shown.id) ?? null)
      : (sync?.finishedAt ?? sync?.startedAt ?? shown.lastTestAt ?? shown.updatedAt),
    // A run that failed or found nothing new brought none.
    sourceLabel: listTrialBalanceSyncs(db, shown.id)[0]?.sourceLabel ?? null,
    actions: [
      primary
        ? programAction(primary, period, 'Kaynaklar')
        : action('program', 'Kaynaklar', SOURCES_SCREEN, { kaynak: shown.id }),
    ],
  };
}

/**
 * The reports are asked for without a company, so the row reads the same for each company in the
 * database.
 */
export function legacyRow({ db }: RowContext): RowBody {
  const reports = listStoredReports(db);
  const latest = latestBy(reports, ({ at }) => at);
  const actions = [action('aktarim', 'Eski Veri Aktarımı', '/yonetim/eski-veri-aktarimi')];
  if (!latest)
    return {
      status: 'eksik',
      detail: 'Eski programdan aktarım yapılmadı. Eski program kullanmadıysanız bu satır gerekmez.',
      actions,
    };
  const detail = joinParts(
    countText(reports.length, 'aktarım'),
    `son aktarım ${formatDate(localDateIso(new Date(latest.at)))}`,
  );
  return { status: 'var', detail, updatedAt: latest.at, sourceLabel: latest.fileName, actions };
}
