import type { InputOf } from '#shared/contracts/define.ts';
import type { vergiHesapPdf } from '#shared/contracts/vergi/vergi-hesap.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import { textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { vergiHesapBelgesi } from '#shared/vergi/belge/document.ts';
import { storedSonuc } from '#shared/vergi/hesap/transfer.ts';
import { VERGI_ARAC_RAPOR_KODLARI, VERGI_ARAC_TANIMLARI, type VergiAraci } from '#shared/vergi/tools.ts';
import { findById } from '../../db/history/save.ts';
import { taxCalculations } from '../../db/schema/index.ts';
import { getCompany } from '../../db/stores/sirket/companies.ts';
import type { ReportDefinition } from '../../rapor/definitions/registry.ts';
import { chooseOutput } from '../../rapor/output/save.ts';
import { defaultLook, envOf } from '../../rapor/pipeline/environment.ts';
import { renderDocument } from '../../rapor/pipeline/produce.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import type { ToolContext } from '../araclar/incentive-tools.ts';
import { readJournalSelections } from '../muhasebe/selections.ts';
import { requireTaxCalculation } from './records.ts';

/** A saved calculation prints as it was saved; it is never computed again. */
export function kayitliBelge(ctx: ToolContext, id: string): ReportDocument {
  const row = requireTaxCalculation(ctx, id);
  const sonuc = storedSonuc(row.resultJson);
  if (!sonuc) throw new ZvError('DOGRULAMA', 'Kayıtlı sonucun biçimi okunamadı; hesabı yeniden kaydedin.');
  const company = row.companyId ? getCompany(ctx.db, row.companyId) : undefined;
  return vergiHesapBelgesi(
    row,
    company ? companyLabel(company) : null,
    sonuc,
    readJournalSelections(ctx, row.companyId),
  );
}

export async function preparePdf(
  { id, openAfter }: InputOf<typeof vergiHesapPdf>,
  ctx: HandlerContext,
  deps: ServiceDeps,
) {
  const document = kayitliBelge(ctx, id);
  const { rc, templateId } = defaultLook(envOf(ctx, deps), ctx, document.code);
  const rendered = await renderDocument(document, 'pdf', rc, { moduleId: 'uyum', templateId });
  const { companyId } = requireTaxCalculation(ctx, id);
  return chooseOutput(deps, { ...rendered, params: { hesapId: id }, companyId }, openAfter);
}

export function tanim(arac: VergiAraci): ReportDefinition {
  const { ad, aciklama } = VERGI_ARAC_TANIMLARI[arac];
  return {
    code: VERGI_ARAC_RAPOR_KODLARI[arac],
    moduleId: 'uyum',
    title: `${ad} raporu`,
    description: aciklama,
    permission: 'export',
    formats: ['pdf', 'xlsx', 'docx'],
    params: [
      {
        key: 'kayit',
        label: 'Kayıtlı hesap kimliği',
        type: 'metin',
        required: true,
        hint: `${ad} ekranını Mevzuat > Hesaplayıcılar > Vergi Hesaplayıcıları ekranından açın; hesabı kaydettikten sonra PDF düğmesiyle veya Mevzuat > Hesaplayıcılar > Kayıtlı Vergi Hesaplamaları ekranındaki satırdan alın.`,
      },
    ],
    build(params, ctx) {
      const id = textParam(params, 'kayit')?.trim();
      if (!id) throw new ZvError('DOGRULAMA', 'Kayıtlı hesap kimliğini girin.');
      if (findById(ctx, taxCalculations, id)?.kind !== arac)
        throw new ZvError('BULUNAMADI', `Bu kimlikle kayıtlı bir ${ad} bulunamadı.`);
      return kayitliBelge(ctx, id);
    },
  };
}
