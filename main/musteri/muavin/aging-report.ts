import { setImmediate } from 'node:timers/promises';
import { ACCOUNT_GROUP_MESSAGE, ACCOUNT_GROUP_PATTERN } from '#shared/belge/muavin/groups.ts';
import { withPauses } from '#shared/data/steps.ts';
import { localDateIso } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Figure } from '#shared/money/figure.ts';
import {
  AGING_BUCKETS,
  AGING_DIRECTION_LABELS,
  agedGroup,
  buildAging,
} from '#shared/musteri/muavin/aging.ts';
import { CARI_YASLANDIRMA_REPORT_CODE } from '#shared/rapor/codes.ts';
import type { ReportColumn, ReportDocument } from '#shared/rapor/document.ts';
import { figureCell } from '#shared/rapor/figure-cell.ts';
import { COMPANY_PARAM, type ReportParams, textParam } from '#shared/rapor/params.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { labelOptions } from '#shared/text/options.ts';
import { muavinSec } from '../../belge/yevmiye/ledger-choice.ts';
import { companyYears } from '../../db/stores/sirket/fiscal-years.ts';
import { tarihinDonemKimligi } from '../../db/stores/sirket/periods.ts';
import type { ReportBuildContext } from '../../rapor/definitions/build-context.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { customerAccessOf } from '../../users/customer-access.ts';
import { assertCustomerAccess } from '../access.ts';
import { agedEntries } from './entries.ts';

const TITLE = 'Cari yaşlandırma';

export const agingReport: ReportDefinition = {
  code: CARI_YASLANDIRMA_REPORT_CODE,
  moduleId: 'musteri',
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
      hint: 'Boşsa rapor tarihini içeren dönemin güncel muavini alınır.',
    },
  ],
  build,
};

async function build(params: ReportParams, ctx: ReportBuildContext): Promise<ReportDocument> {
  assertCustomerAccess(ctx);
  const companyId = textParam(params, 'sirket') ?? '';
  ctx.assertCompanyAccess(companyId);
  const accountPrefix = textParam(params, 'hesap')?.trim() ?? '';
  if (!ACCOUNT_GROUP_PATTERN.test(accountPrefix)) throw fieldError('hesap', ACCOUNT_GROUP_MESSAGE);
  const asOf = textParam(params, 'tarih') ?? localDateIso(ctx.now);
  const direction = params.yon === 'borc' ? 'borc' : 'alacak';
  const periodId = tarihinDonemKimligi(ctx.db, companyId, asOf);
  const choice = muavinSec(ctx.db, {
    companyId,
    periodId,
    batchId: textParam(params, 'yukleme'),
    accountPrefix: agedGroup({ direction, accountPrefix }),
  });
  const head = {
    code: CARI_YASLANDIRMA_REPORT_CODE,
    title: TITLE,
    scope: [
      { label: 'Rapor tarihi', value: formatDateTR(asOf) },
      { label: 'Yön', value: AGING_DIRECTION_LABELS[direction] },
      { label: 'Hesap grubu', value: accountPrefix || 'Tümü' },
      { label: 'Yükleme', value: choice.durum === 'var' ? choice.muavin.detail.fileName : 'Yok' },
    ],
  };
  if (choice.durum === 'eksik') {
    const reason = periodId
      ? choice.neden
      : `Şirketin ${formatDateTR(asOf)} tarihini içeren bir dönemi yok. Rapor tarihini değiştirin ya da dönemi açın.`;
    return {
      ...head,
      sections: [{ type: 'warning', level: 'bilgi', messages: [reason || 'Muavin bulunamadı.'] }],
    };
  }

  const { batch, fileName } = choice.muavin.detail;
  const { currency } = batch;
  const entries = await withPauses(
    agedEntries(ctx.db, batch, { asOf, direction, accountPrefix }),
    setImmediate,
  );
  const yearStart = companyYears(ctx.db, companyId).fiscalYearAt(asOf).startDate;
  const aging = await withPauses(
    buildAging(entries, { asOf, yearStart, direction, accountPrefix, coverage: batch }),
    setImmediate,
  );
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
        source: `Muavin yüklemesi: ${fileName}`,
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
      { type: 'warning', level: 'bilgi', title: 'Yöntem', messages: [aging.methodNote, ...aging.notes] },
    ],
    footnotes: [
      'Kova tutarları FIFO varsayımına dayalı tahmindir (~); açık bakiye muavin hareketlerinden gelir.',
    ],
  };
}
