// Papers of currency sales whose last day is near or has passed: without them no support is paid.
import { addDays } from '#shared/dates/iso-date.ts';
import { isYuruyenIslem } from '#shared/parametre/doviz/islem-turleri.ts';
import { belgeKontrol, DD_BELGE_LISTELERI } from '#shared/tesvik/doviz/belgeler.ts';
import { formatDate } from '#shared/text/dates.ts';
import type { AlertScanner } from '../../bildirim/alert-service.ts';
import { companyScanner, type DesiredAlert } from '../../bildirim/company-scanner.ts';
import type { DatabaseHandle, Db } from '../../db/connection.ts';
import { listDdDocuments } from '../../db/stores/tesvik/doviz/documents.ts';
import { listOpenDdFiles } from '../../db/stores/tesvik/doviz/files.ts';
import { listDdTransactionsOfCompany } from '../../db/stores/tesvik/doviz/transactions.ts';
import { ddParametreleri } from './inputs.ts';
import { documentStateOf } from './values.ts';

/**
 * Days ahead of a last day from which a paper is reported.
 */
const NOTICE_DAYS = 30;

/**
 * A paper not yet recorded whose last day falls within the notice period or before it.
 */
interface MissingPaper {
  /** The sale and the paper's code. */
  key: string;
  lastDay: string;
}

/** The papers that the file's sales still lack. */
function missingPapers(db: Db, companyId: string, today: string): Map<string, MissingPaper[]> {
  // Sales that aren't running, and kinds whose list has no paper with a time limit, can't cause an
  // alert; their documents aren't even loaded.
  const timed = listDdTransactionsOfCompany(db, companyId).filter(
    ({ kind, state }) => isYuruyenIslem(state) && DD_BELGE_LISTELERI[kind].some(({ sure }) => sure),
  );
  // Loaded in one query for all sales and grouped by sale, instead of a query for each.
  const stored = Map.groupBy(
    listDdDocuments(
      db,
      timed.map(({ id }) => id),
    ),
    ({ document }) => document.transactionId,
  );
  const parameters = ddParametreleri(db);
  // With today 2025-03-01 this is 2025-03-31, and a paper due on that very day is included below.
  const last = addDays(today, NOTICE_DAYS);
  const found = new Map<string, MissingPaper[]>();
  for (const { id, fileId, kind, saleDate } of timed) {
    // A sale without stored documents is checked against an empty list, so its papers count as
    // lacking.
    const { satirlar } = belgeKontrol({
      tur: kind,
      islemTarihi: saleDate,
      bugun: today,
      kayitlar: (stored.get(id) ?? []).map(({ document }) => ({
        kod: document.code,
        durum: documentStateOf(document.docState),
      })),
      parametreler: parameters,
    });
    // There is no lower bound, so papers whose day has passed stay in. A paper without a last day
    // is left out, however long it has been lacking.
    const due = satirlar.flatMap(({ kod, durum, sonGun }) =>
      durum !== 'kayitli' && sonGun && sonGun <= last ? { key: `${id}:${kod}`, lastDay: sonGun } : [],
    );
    // Sales of one file add to the same list; a plain set would keep only the last sale's papers.
    if (due.length) found.set(fileId, [...(found.get(fileId) ?? []), ...due]);
  }
  return found;
}

/** One for each file, however many sales it has. */
function documentAlerts(db: Db, companyId: string, today: string): DesiredAlert<'doviz-belgeleri'>[] {
  // Papers of files outside this list are found below but never looked up, so such files raise no
  // alert.
  const files = listOpenDdFiles(db, [companyId]);
  if (!files.length) return [];
  const papers = missingPapers(db, companyId, today);
  return files.flatMap(({ id, label }): DesiredAlert<'doviz-belgeleri'>[] => {
    const missing = papers.get(id) ?? [];
    // ISO dates sort by time as plain text, so the earliest comes first.
    const due = missing.map(({ lastDay }) => lastDay).sort();
    const [dueDate] = due;
    if (!dueDate) return [];
    // A paper due today isn't late yet. With today 2025-03-10 and last days 03-08, 03-10 and
    // 03-20, late is 1: the alert is critical, dated 03-08, and its title speaks of the one paper.
    // Without the first, it is a warning that counts two.
    const late = due.filter((day) => day < today).length;
    // The causes list the sale and code of the papers, so the alert's content changes when one is
    // recorded or another comes due, even if the date stays.
    return [
      {
        kind: 'tesvik_sure',
        severity: late ? 'kritik' : 'uyari',
        companyId,
        dueDate,
        entityTable: 'dd_files',
        entityId: id,
        causes: missing.map(({ key }) => key).join(' '),
        title: late
          ? `${label}: döviz satışlarının ${late} belgesinin son günü geçti`
          : `${label}: döviz satışlarının ${due.length} belgesinin son günü yaklaşıyor`,
        body: `İlk son gün ${formatDate(dueDate)}. Süresinde ibraz edilmeyen belge için destek ödenmez; belgeyi bankaya verdikten sonra Başvuru hazırlığı sekmesinde kaydedin.`,
      },
    ];
  });
}

export const dovizAlertScanner = (handle: DatabaseHandle): AlertScanner =>
  companyScanner(handle, {
    id: 'doviz-belgeleri',
    title: 'Döviz satışı belge taraması',
    alertsOf: documentAlerts,
  });
