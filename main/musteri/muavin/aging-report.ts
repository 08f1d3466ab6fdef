/*
 * Defines the exportable report on the age of open customer and supplier balances, and builds its
 * document. The build checks access and parameters first, then has muavinUntil choose the ledger,
 * agingOfLedger compute the rows, and paidInOtherCurrency look for payments in other currencies.
 * The heavy steps are generators that run under withPauses, one after the other, since the later
 * ones need the chosen ledger. Without a ledger the document consists of its head and the reason.
 * The ledger's currency, not the one asked for, goes into the amount cells.
 */
import { setImmediate } from 'node:timers/promises';
import { ACCOUNT_GROUP_MESSAGE, ACCOUNT_GROUP_PATTERN } from '#shared/belge/muavin/groups.ts';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Figure } from '#shared/money/figure.ts';
import { AGING_BUCKETS, AGING_DIRECTION_LABELS, agedGroup } from '#shared/musteri/muavin/aging.ts';
import { CARI_YASLANDIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportDocument } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { labelOptions } from '#shared/text/options.ts';
import { type ChosenLedger, muavinUntil } from '../../belge/yevmiye/ledger-choice.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { assertCustomerAccess } from '../access.ts';
import { agingOfLedger } from './aging.ts';
import { namedAmong, paidInOtherCurrency } from './other-currency.ts';

const TITLE = 'Cari yaşlandırma';

export const agingReport: ReportDefinition = {
  code: CARI_YASLANDIRMA_REPORT_CODE,
  moduleId: 'musteri',
  // This only tells whether the report is open to the asker; build asserts the access again when
  // it runs.
  isOpenTo: (asker) => customerAccessOf(asker).allowed,
  title: TITLE,
  description: 'Carilerin açık bakiyeleri ve FIFO yöntemiyle yaşları.',
  permission: 'export',
  params: [
    COMPANY_PARAM,
    { key: 'tarih', label: 'Rapor tarihi', type: 'tarih', hint: 'Boşsa bugün.' },
    {
      key: 'yon',
      label: 'Yön',
      type: 'secim',
      options: labelOptions(AGING_DIRECTION_LABELS),
      defaultValue: 'alacak',
    },
    {
      key: 'hesap',
      label: 'Hesap grubu',
      type: 'metin',
      hint: 'Örneğin 120 ya da 320; boşsa bütün cari hesaplar.',
    },
    {
      key: 'yukleme',
      label: 'Yükleme',
      type: 'metin',
      hint: 'Boşsa şirketin bütün muavinleri birlikte okunur.',
    },
    {
      key: 'para',
      label: 'Para birimi',
      type: 'paraBirimi',
      hint: 'Boşsa TL muavinler; yoksa dövizli olanlar.',
    },
  ],
  build,
};

/**
 * The chosen ledger's own file is named and the rest counted: with three uploads the text ends in
 * "ve 2 yükleme daha".
 */
const uploadsOf = ({ detail, partiler }: ChosenLedger): string =>
  partiler.length > 1
    ? `${detail.fileName} ve ${formatInteger(partiler.length - 1)} yükleme daha`
    : detail.fileName;

async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  // Both access checks come before the first read of a ledger, so a refused asker learns nothing
  // of the books.
  assertCustomerAccess(ctx);
  const companyId = textParam(params, 'sirket') ?? '';
  ctx.assertCompanyAccess(companyId);
  const accountPrefix = textParam(params, 'hesap')?.trim() ?? '';
  // A wrong account group is reported at its own field, before any ledger is read.
  if (!ACCOUNT_GROUP_PATTERN.test(accountPrefix)) throw fieldError('hesap', ACCOUNT_GROUP_MESSAGE);
  // Today comes from the context's clock, so one build has one notion of the day.
  const asOf = textParam(params, 'tarih') ?? localDateIso(ctx.now);
  // Whatever isn't "borc", a missing value included, falls back to the same direction as the
  // parameter's default.
  const direction = params.yon === 'borc' ? 'borc' : 'alacak';
  // The pauses let the process do other work while a long ledger is read. The typed prefix and the
  // group that agedGroup derives from it and the direction are both handed over.
  const choice = await withPauses(
    muavinUntil(ctx.db, {
      companyId,
      batchId: textParam(params, 'yukleme'),
      accountPrefix,
      group: agedGroup({ direction, accountPrefix }),
      asOf,
      currency: textParam(params, 'para'),
    }),
    setImmediate,
  );
  // Both outcomes share this head, so that a report without a ledger still states what was asked.
  const head = {
    code: CARI_YASLANDIRMA_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Rapor tarihi', value: formatDateTR(asOf) },
      { label: 'Yön', value: AGING_DIRECTION_LABELS[direction] },
      { label: 'Hesap grubu', value: accountPrefix || 'Tümü' },
      { label: 'Yükleme', value: choice.durum === 'var' ? uploadsOf(choice.muavin) : 'Yok' },
    ],
  };
  // A company without a fitting ledger gets a document with the reason as information, not an
  // error. The return also leaves only the case with a muavin for the code below.
  if (choice.durum === 'eksik')
    return { ...head, sections: [{ type: 'warning', level: 'bilgi', messages: [choice.neden] }] };

  const { currency, not } = choice.muavin;
  // Null keys ask for all counterparties instead of chosen ones.
  const aging = await withPauses(
    agingOfLedger(ctx.db, choice.muavin, { companyId, asOf, direction, accountPrefix, keys: null }),
    setImmediate,
  );
  // This changes no balance; it only feeds the notes, where namedAmong holds it against the rows
  // of the report.
  const paid = await withPauses(
    paidInOtherCurrency(ctx.db, choice.muavin, {
      companyId,
      asOf,
      accountPrefix: agedGroup({ direction, accountPrefix }),
    }),
    setImmediate,
  );
  // The bucket codes are the keys of the amount columns as well, so rows and totals must both be
  // built here to land in the right columns.
  const amounts = (buckets: typeof aging.totals, balance: Figure) => ({
    ...Object.fromEntries(buckets.map(({ code, amount }) => [code, figureCell(amount, currency)])),
    balance: figureCell(balance, currency),
  });
  return {
    ...head,
    sections: [
      {
        type: 'table',
        heading: TITLE,
        sheetName: TITLE,
        source: `Muavin yüklemesi: ${uploadsOf(choice.muavin)}`,
        landscape: true,
        columns: [
          { key: 'key', label: 'Cari kodu', weight: 1.2 },
          { key: 'name', label: 'Unvan', weight: 2 },
          ...AGING_BUCKETS.map(
            ({ code, label }): ReportColumn => ({ key: code, label, type: 'para', currency, weight: 1 }),
          ),
          { key: 'balance', label: 'Açık bakiye', type: 'para', currency, weight: 1.2 },
          { key: 'oldest', label: 'En eski açık kalem', type: 'tarih', weight: 1 },
        ],
        rows: aging.rows.map(({ key, name, buckets, balance, oldestOpenDate }) => ({
          key,
          name,
          ...amounts(buckets, balance),
          oldest: oldestOpenDate,
        })),
        totals: { key: 'Toplam', ...amounts(aging.totals, aging.totalBalance) },
      },
      {
        type: 'warning',
        level: 'bilgi',
        title: 'Yöntem',
        messages: [...(not ? [not] : []), aging.methodNote, ...namedAmong(paid, aging.rows), ...aging.notes],
      },
    ],
    footnotes: [
      'Kova tutarları FIFO varsayımına dayalı tahmindir (~); açık bakiye muavin hareketlerinden gelir.',
    ],
  };
}
