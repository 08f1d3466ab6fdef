// Which ledger (muavin) stands for a fiscal period: one derived from a journal goes before a spreadsheet.
import type { Db } from '../../connection.ts';
import type { LedgerSource } from '../../schema/index.ts';
import { type FiscalPeriodRow, getFiscalPeriod, listFiscalPeriods } from '../sirket/periods.ts';
import { type LedgerBatchDetail, listLedgerBatches } from './ledger-batches.ts';
import { hasLedgerEntries } from './ledger-entries.ts';

export const MUAVIN_DONEM_YOK_NEDENI =
  'Muavin için bir dönem seçilmedi. Üst çubuktan şirketi ve dönemi seçin; seçili dönemin muavini başka dönemden alınmaz.';
export const MUAVIN_YOK_NEDENI =
  'Seçili dönem için muavin yok. Muhasebe programından yevmiye aktarın (muavin yevmiyeden türetilir) ya da yedek yol olarak muavin Excel dosyası yükleyin.';
const YEVMIYE_KULLANILIYOR = 'Excel muavini yerine programdan gelen yevmiye kullanılıyor.';

export type GuncelMuavin =
  | {
      durum: 'var';
      kaynak: LedgerSource;
      parti: LedgerBatchDetail;
      /** There is a spreadsheet too, which is not used. */
      excelYerineYevmiye: boolean;
      not: string | null;
    }
  | { durum: 'eksik'; neden: string };

type DateRange = Pick<FiscalPeriodRow, 'startDate' | 'endDate'>;

const overlaps = ({ batch }: LedgerBatchDetail, { startDate, endDate }: DateRange) =>
  batch.periodStart !== null &&
  batch.periodEnd !== null &&
  batch.periodStart <= endDate &&
  batch.periodEnd >= startDate;

/** A batch that names its period belongs to no other, whatever its dates. */
function belongsTo(period: FiscalPeriodRow, detail: LedgerBatchDetail): boolean {
  const { periodId } = detail.batch;
  if (periodId !== null || detail.kaynak === 'yevmiye') return periodId === period.id;
  return overlaps(detail, period);
}

const inLira = ({ batch }: LedgerBatchDetail) => batch.currency === 'TRY';

/** One customer's ledger in dollars comes last. */
const liraFirst = (ledgers: readonly LedgerBatchDetail[]): LedgerBatchDetail[] => [
  ...ledgers.filter(inLira),
  ...ledgers.filter((ledger) => !inLira(ledger)),
];

/** The ledgers among which a period's is chosen: the derived ones first. */
function candidatesOf(period: FiscalPeriodRow, ledgers: readonly LedgerBatchDetail[]): LedgerBatchDetail[] {
  const own = ledgers.filter((ledger) => belongsTo(period, ledger));
  return [
    ...own.filter(({ kaynak }) => kaynak === 'yevmiye'),
    ...liraFirst(own.filter(({ kaynak }) => kaynak === 'excel')),
  ];
}

/** A long spreadsheet is uploaded in files for groups of accounts: of these the one that holds the accounts counts. */
function currentOf(
  db: Db,
  candidates: readonly LedgerBatchDetail[],
  accounts: readonly string[],
): LedgerBatchDetail | undefined {
  const [first] = candidates;
  if (first?.kaynak !== 'excel' || !accounts.length) return first;
  const { currency } = first.batch;
  return (
    candidates.find(({ batch }) => batch.currency === currency && hasLedgerEntries(db, batch.id, accounts)) ??
    first
  );
}

/** The newest first. */
export const activeLedgers = (db: Db, companyId: string) =>
  listLedgerBatches(db, { companyIds: null, companyId, kind: 'muavin', ofLivePeriods: true });

/** The period, when it is the company's. */
export function donemOf(db: Db, companyId: string, periodId: string): FiscalPeriodRow | undefined {
  const period = getFiscalPeriod(db, periodId);
  return period?.companyId === companyId ? period : undefined;
}

export function listDonemMuavinleri(db: Db, companyId: string, periodId: string): LedgerBatchDetail[] {
  const period = donemOf(db, companyId, periodId);
  return period ? candidatesOf(period, activeLedgers(db, companyId)) : [];
}

/** `accounts` are the codes, or beginnings of codes, that are read. */
export function guncelMuavin(
  db: Db,
  companyId: string,
  periodId: string | null,
  accounts: readonly string[],
): GuncelMuavin {
  if (!periodId) return { durum: 'eksik', neden: MUAVIN_DONEM_YOK_NEDENI };
  const candidates = listDonemMuavinleri(db, companyId, periodId);
  const parti = currentOf(db, candidates, accounts);
  if (!parti) return { durum: 'eksik', neden: MUAVIN_YOK_NEDENI };
  const { kaynak } = parti;
  const excelYerineYevmiye = kaynak === 'yevmiye' && candidates.some((other) => other.kaynak === 'excel');
  return {
    durum: 'var',
    kaynak,
    parti,
    excelYerineYevmiye,
    not: excelYerineYevmiye ? YEVMIYE_KULLANILIYOR : null,
  };
}

/** For whoever holds the ledger against books in lira. */
export function guncelTlMuavin(
  db: Db,
  companyId: string,
  periodId: string | null,
  accounts: readonly string[],
): GuncelMuavin {
  const found = guncelMuavin(db, companyId, periodId, accounts);
  if (found.durum === 'eksik' || inLira(found.parti)) return found;
  return {
    durum: 'eksik',
    neden: `Seçili dönemin muavini ${found.parti.batch.currency} cinsinden; TL defterlerle karşılaştırılamaz. TL muavin yükleyin ya da muhasebe programından yevmiye aktarın.`,
  };
}

/**
 * The current ledgers of all periods that overlap the range, each once; where there is no such period, the newest
 * spreadsheet of the range that belongs to none.
 */
export function guncelMuavinlerAraliktaki(
  db: Db,
  companyId: string,
  from: string,
  to: string,
  accounts: readonly string[],
): LedgerBatchDetail[] {
  const periods = listFiscalPeriods(db, companyId).filter(
    ({ startDate, endDate }) => startDate <= to && endDate >= from,
  );
  const ledgers = activeLedgers(db, companyId);
  const current = periods.length
    ? periods.map((period) => currentOf(db, candidatesOf(period, ledgers), accounts))
    : [
        currentOf(
          db,
          liraFirst(ledgers).filter(
            (ledger) => !ledger.batch.periodId && overlaps(ledger, { startDate: from, endDate: to }),
          ),
          accounts,
        ),
      ];
  return [...new Set(current.filter((ledger) => ledger !== undefined))];
}

/** A ledger in a list from which users choose. */
export const etiketOf = ({ kaynak, fileName }: LedgerBatchDetail): string =>
  kaynak === 'yevmiye' ? `Programdan · ${fileName}` : fileName;
