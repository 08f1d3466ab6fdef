// The data centre: which kinds of data a period has, and how to supply the others.
import type { ModuleId } from '#shared/access/modules.ts';
import { sectionAccess } from '#shared/access/section-access.ts';
import type { VeriMerkezi, VeriMerkeziSatiri } from '#shared/contracts/kaynak/veri-merkezi.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { periodOf } from '../../../analiz/context/records.ts';
import { turetmeDugumDurumlari } from '../../../calistirma/derivation/states.ts';
import { bookTypeOfPeriod } from '../../../db/stores/analiz/book-types.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { analysisRow, beyannameRow, mizanRow } from './balance-rows.ts';
import { bookRows } from './book-rows.ts';
import { bankStatementRow, ledgerRow, legacyRow, limitRiskRow, sourceRow } from './common-rows.ts';
import { loadSources, type RowBody, type RowContext } from './row-parts.ts';

/**
 * One row as a tuple. `build` supplies the changing part, while the other entries are fixed.
 * `category` decides whether the row enters the summary's ready, partial and missing counts, which
 * take 'kaynak' alone. A row without `module` is never locked.
 */
type RowKind = readonly [
  key: string,
  title: string,
  category: VeriMerkeziSatiri['category'],
  description: string,
  build: (context: RowContext) => RowBody,
  module?: ModuleId,
];

/**
 * The array order is the order of the rows in the result. `analysisRow` is called once, when this
 * table is made, and returns the builder, so the two derived rows differ just by their label and
 * route.
 */
const BALANCE_ROWS: readonly RowKind[] = [
  ['mizan', 'Mizan', 'kaynak', 'Hesap bazında bakiyeler; bütün analizlerin dayanağıdır.', mizanRow],
  [
    'analiz',
    'Analiz',
    'turetilen',
    'Oranlar, sağlık skoru ve bulgular mizandan üretilir.',
    analysisRow('Genel Özet', '/analiz/genel-ozet'),
  ],
  [
    'bilanco_gelir',
    'Bilanço ve gelir tablosu',
    'turetilen',
    'Analizle birlikte oluşur.',
    analysisRow('Mali Tablolar', '/analiz/mali-tablolar'),
  ],
  ['beyanname', 'Beyannameler', 'kaynak', 'Kayıtlar beyan edilen tutarlarla karşılaştırılır.', beyannameRow],
];

/**
 * These follow the rows of the company's own books. Three of the five source and connection rows'
 * modules can lock their row on their own, as each names a different one.
 */
const COMMON_ROWS: readonly RowKind[] = [
  [
    'banka_ekstre',
    'Banka ekstreleri',
    'kaynak',
    'Banka mutabakatını ve gerçekleşen nakit akışını besler.',
    bankStatementRow,
    'nakit',
  ],
  [
    'limit_risk',
    'Limit ve riskler',
    'kaynak',
    'Banka limitleri, Findeks raporu ve kredi ürünleri.',
    limitRiskRow,
    'banka',
  ],
  [
    'cari_muavin',
    'Cari muavin',
    'kaynak',
    'Yaşlandırma ve adat hesabı için hesap hareketleri.',
    ledgerRow,
    'musteri',
  ],
  [
    'program_baglantisi',
    'Program bağlantısı',
    'baglanti',
    'Mizan ve yevmiye muhasebe programından salt okunur alınır.',
    sourceRow,
  ],
  [
    'eski_veri',
    'Eski program verisi',
    'baglanti',
    'Önceki programın yedeğinden aktarılan kayıtlar.',
    legacyRow,
    'yonetim',
  ],
];

/**
 * A function rather than a table, because the three rows share one result of `bookRows`. It is
 * computed once here, and the builders merely hand out their part of it.
 */
function singleEntryRows(context: RowContext, bookType: BookType): RowKind[] {
  const { entries, summary, run } = bookRows(context, bookType);
  return [
    ['defter_kayitlari', 'Defter kayıtları', 'kaynak', 'Dönemin gelir ve gider kayıtları.', () => entries],
    [
      'donem_ozeti',
      'Dönem özeti',
      'kaynak',
      'Emtia mevcudu, kasa, banka, alacak ve borç tutarları.',
      () => summary,
    ],
    [
      'analiz',
      'Analiz',
      'turetilen',
      'Mizan yerine defter kayıtları ve dönem özetinden hesap özeti ve göstergeler üretilir. Her çalıştırma değiştirilemez bir sürüm olarak saklanır.',
      () => run,
    ],
  ];
}

/**
 * Joins the fixed part of a row with its body. For a locked row `build` is not run at all, so
 * nothing is read for it and no action is offered.
 */
function rowOf(
  context: RowContext,
  [key, title, category, description, build, module]: RowKind,
): VeriMerkeziSatiri {
  // The nulls are defaults for bodies that leave these two fields out. They must be spread before
  // the body, or they would overwrite its values.
  const base = { key, title, category, description, updatedAt: null, sourceLabel: null };
  const lockedReason = module && sectionAccess(context.user, module).reason;
  return {
    ...base,
    ...(lockedReason ? { status: 'eksik', detail: lockedReason, actions: [], lockedReason } : build(context)),
  };
}

/**
 * Gathers what the rows need into one context, picks the row set by book type and builds each row
 * from it. Without `trialBalanceId` the period's newest trial balance counts.
 */
export function buildVeriMerkezi(
  { db, user }: Pick<HandlerContext, 'db' | 'user'>,
  { companyId, periodId, trialBalanceId }: { companyId: string; periodId: string; trialBalanceId?: string },
): VeriMerkezi {
  // Mind the argument order: `periodOf` takes the period first, the next call the company first.
  // Both ids are plain strings, so the type check would not notice a swap.
  const period = periodOf(db, periodId, companyId);
  const bookType = bookTypeOfPeriod(db, companyId, periodId);
  // Sources and derivation states are loaded once, so that all rows judge by the same ones.
  const context = {
    db,
    user,
    companyId,
    period,
    trialBalanceId,
    ...loadSources(db, period),
    nodes: turetmeDugumDurumlari(db, companyId, periodId),
  };
  const own = bookType === 'bilanco' ? BALANCE_ROWS : singleEntryRows(context, bookType);
  const rows = [...own, ...COMMON_ROWS].map((kind) => rowOf(context, kind));
  const counted = rows.filter(({ category }) => category === 'kaynak');
  // Locked rows carry the status 'eksik' but are left out here, so that data the user may not see
  // is not reported as missing.
  const count = (wanted: VeriMerkeziSatiri['status']) =>
    counted.filter(({ status, lockedReason }) => status === wanted && !lockedReason).length;
  // `total` still includes locked source rows. If the customer module is closed, the ledger row is
  // in `total` but in none of the three counts, which then add up to one less. `locked` and
  // `empty` look at all rows, whatever their category.
  const summary = {
    total: counted.length,
    ready: count('var'),
    partial: count('kismi'),
    missing: count('eksik'),
    locked: rows.filter(({ lockedReason }) => lockedReason).length,
    empty: rows.every(({ status }) => status === 'eksik'),
  };
  return { companyId, periodId, periodLabel: period.label, rows, summary };
}
