/*
 * Lists a company's stored XML invoices with their totals in lira and moves single invoices
 * between active and archived. The rows come from the store as invoice heads; the totals are
 * reckoned here from the active ones, split into sales and purchases. A change of status first
 * loads the invoice and checks access, then guards that an ETTN is active only once per company,
 * writes the audit record and finally has the affected comparisons run again.
 */
import type { InvoiceDirection } from '#shared/beyanname/efatura/invoice.ts';
import { withReturnSign } from '#shared/beyanname/efatura/lira.ts';
import type { Efatura, efaturaXmlArsivle, efaturaXmlListe } from '#shared/contracts/beyanname/efatura-xml.ts';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { type Figure, figure, missing, partial } from '#shared/money/figure.ts';
import { minorToDecimal, sumMinor } from '#shared/money/minor.ts';
import { src } from '#shared/money/source-ref.ts';
import { formatInteger } from '#shared/text/display.ts';
import { capitalized } from '#shared/text/folding.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { karsilastirmaTetikleAralik } from '../../belge/comparisons.ts';
import { reconciliationEinvoices } from '../../db/schema/index.ts';
import {
  type EinvoiceHead,
  type EinvoiceRow,
  findActiveEinvoicesByEttn,
  getEinvoice,
  listEinvoiceHeads,
} from '../../db/stores/beyanname/einvoices.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { toFaturaDto } from './stored.ts';

const TABLE = 'reconciliation_einvoices';
/**
 * How many invoices without a lira amount are named. With 23 of them the figure lists 20 numbers
 * and then “3 fatura daha”.
 */
const NAMED_INVOICES = 20;

export const DIRECTION_WORDS: Readonly<Record<InvoiceDirection, string>> = { satis: 'satış', alis: 'alış' };

/**
 * The figure says how complete it is: missing when there are no invoices or none has a lira
 * amount, partial when some lack it, full otherwise. A sale of 1.060, a return of 55 and a dollar
 * invoice without a rate give 1.005, partial, with the dollar invoice named.
 */
function tlToplamFigure(companyId: string, rows: readonly EinvoiceHead[], name: string): Figure {
  if (!rows.length) return missing(`Seçilen kapsamda ${name} XML faturası yok.`, [], [], 'para');
  const sources = [
    src('kayit', companyId, `${formatInteger(rows.length)} ${name} XML faturası`, { table: TABLE }),
  ];
  const lacking = rows
    .filter(({ payableTryMinor }) => payableTryMinor === null)
    .map(({ invoiceNo }) => invoiceNo);
  // Without this check a list in which no amount is known would come out as a partial total and
  // not as a missing one.
  if (lacking.length === rows.length)
    return missing(
      `${capitalized(name)} faturalarının TL karşılığı yok (kur bilinmiyor).`,
      sources,
      [],
      'para',
    );
  // Returns are subtracted here. Invoices without a lira amount add nothing to the sum and are
  // reported through `lacking` instead.
  const total = minorToDecimal(
    sumMinor(rows.map((row) => withReturnSign(row.payableTryMinor, row.isReturn))),
  );
  const more =
    lacking.length > NAMED_INVOICES ? [`${formatInteger(lacking.length - NAMED_INVOICES)} fatura daha`] : [];
  return lacking.length
    ? partial(total, sources, [...lacking.slice(0, NAMED_INVOICES), ...more], 'para')
    : figure(total, sources, { unit: 'para' });
}

export function listInvoices(
  { companyId, yon, baslangic, bitis, includeArchived, sadeceDogrulanmali }: InputOf<typeof efaturaXmlListe>,
  { db }: HandlerContext,
): ResultOf<typeof efaturaXmlListe> {
  // The input marks an open end with null, the store's filter with undefined.
  const range = { from: baslangic ?? undefined, to: bitis ?? undefined };
  const rows = listEinvoiceHeads(db, {
    companyId,
    direction: yon,
    ...range,
    includeArchived,
    onlyNeedsReview: sadeceDogrulanmali,
  });
  // `Object.groupBy` leaves out a direction that has no invoices, hence the empty defaults.
  // Archived rows stay in the list and in `sayi` but don't enter the counts by direction or the
  // lira totals: one archived and two active sales give `sayi` 3 and `satis` 2.
  const { satis = [], alis = [] } = Object.groupBy(
    rows.filter(({ status }) => status === 'aktif'),
    ({ direction }) => direction,
  );
  return {
    faturalar: rows.map(toFaturaDto),
    ozet: {
      sayi: rows.length,
      dogrulanmali: rows.filter(({ needsReview }) => needsReview).length,
      satis: satis.length,
      alis: alis.length,
      satisOdenecekTl: toFigureDto(tlToplamFigure(companyId, satis, DIRECTION_WORDS.satis)),
      alisOdenecekTl: toFigureDto(tlToplamFigure(companyId, alis, DIRECTION_WORDS.alis)),
    },
  };
}

/**
 * The caller knows only an id, so the row has to be loaded before its company can be checked.
 * Nothing of the row leaves this function until that check has passed.
 */
export function requireInvoice(ctx: HandlerContext, id: string): EinvoiceRow {
  const row = getEinvoice(ctx.db, id);
  if (!row) throw new ZvError('BULUNAMADI', bulunamadiIletisi('XML faturası'));
  ctx.assertCompanyAccess(row.companyId);
  return row;
}

export function changeInvoiceStatus(change: InputOf<typeof efaturaXmlArsivle>, ctx: HandlerContext): Efatura {
  const { id, status, reason } = change;
  const before = requireInvoice(ctx, id);
  const { companyId, ettn } = before;
  // Only the way back to active needs these checks, since another invoice with the same ETTN may
  // have been saved while this one lay in the archive. The invoice itself can't be the one found,
  // because it isn't active yet.
  if (status === 'aktif' && before.status !== 'aktif') {
    requireActiveCompany(ctx, companyId);
    const other = findActiveEinvoicesByEttn(ctx.db, companyId, [ettn]).get(ettn);
    if (other)
      throw new ZvError(
        'DOGRULAMA',
        `Aynı ETTN ile etkin başka bir kayıt var (${other.invoiceNo}). Önce onu arşive alın ya da bu kaydı arşivde bırakın.`,
      );
  }
  // The whole `change` is handed on together with the row as it was read. The audit record below
  // takes the old status from `before`, not from the changed row.
  const row = changeStatus(ctx, reconciliationEinvoices, before, change, ['aktif']);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId,
    before: { status: before.status },
    after: { status },
    reason,
  });
  // The lists that hold it are reconciled without it, or with it again.
  karsilastirmaTetikleAralik(ctx, companyId, row.issueDate, row.issueDate, ['efatura_muavin']);
  return toFaturaDto(row);
}
