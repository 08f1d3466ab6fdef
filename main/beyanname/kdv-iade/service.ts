/*
 * Registers the report and the two request handlers that prepare a KDV refund file for the screen
 * and export it as a document. Both routes end in `paketHazirla`: the screen gets its result with
 * the lists cut short, while reports and exports pass it whole to `paketBelgesi`. Work that needs
 * the database runs in each route's `prepare`, and the handler then shapes or finishes what
 * `prepare` returned. One report definition serves the report registry as it stands and the
 * screen's export with its parameters and `build` replaced.
 */
import { KDV_IADE_DOSYA_EKRAN_SATIRI, LISTE_DAYANAGI } from '#shared/beyanname/kdv-iade/definitions.ts';
import { paketBelgesi } from '#shared/beyanname/kdv-iade/document.ts';
import type { IadeDosyasi } from '#shared/beyanname/kdv-iade/package.ts';
import {
  IADE_DONEMI_IPUCU,
  type IadeDosyasiDto,
  type IadeDosyasiIstegi,
  kdvIadeDosyaDisaAktar,
  kdvIadeDosyaHazirla,
} from '#shared/contracts/beyanname/kdv-iade-dosya.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { KDV_IADE_DOSYA_RAPOR_KODU } from '#shared/rapor/codes.ts';
import { COMPANY_PARAM, textParam } from '#shared/rapor/params.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { KDV_IADE_TURLERI, KDV_IADE_TURU_TANIMLARI } from '#shared/vergi/kdv/refund-kinds.ts';
import type { Db } from '../../db/connection.ts';
import { registerBelgeOzeti } from '../../rapor/assessment/document-summary.ts';
import { readerOf } from '../../rapor/definitions/build-context.ts';
import { offerReports, type ReportDefinition } from '../../rapor/definitions/registry.ts';
import { chooseOutput, finishOutput, type OutputChoice } from '../../rapor/output/save.ts';
import { envOf } from '../../rapor/pipeline/environment.ts';
import { produceReport } from '../../rapor/pipeline/produce.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { judgeRefundFiles, paketHazirla } from './prepare.ts';

const SCREEN_ROWS = KDV_IADE_DOSYA_EKRAN_SATIRI.value.satir;

export function registerKdvIadeDosyaService(router: Router, deps: ServiceDeps): void {
  offerReports(KDV_IADE_DOSYA_RAPOR_TANIMI);
  judgeRefundFiles();
  registerBelgeOzeti({
    kod: KDV_IADE_DOSYA_RAPOR_KODU,
    konu: 'KDV iade dosyası',
    rota: '/uyum/hesap/kdv-iadesi',
    dayanak: [LISTE_DAYANAGI],
  });
  // The third argument is what `prepare` returned, so the handler itself reads no data. The
  // company is required first, so a request for an unknown one stops before the lists are
  // gathered.
  router.handle(kdvIadeDosyaHazirla, ({ companyId }, _ctx, file: IadeDosyasi) => paketDto(companyId, file), {
    prepare(request, { db }) {
      requireCompany(db, request.companyId);
      return paketHazirla(db, request);
    },
  });
  // `prepare` produces the document and settles the output choice; the handler then hands that
  // choice, which may be null, to `finishOutput` together with the refund kind and period.
  router.handle(
    kdvIadeDosyaDisaAktar,
    ({ girdi: { tur, donem } }, ctx, choice: OutputChoice | null) =>
      finishOutput(ctx, deps, choice, { iadeTuru: tur, donem }),
    { prepare: (input, ctx) => produceAndAsk(input, ctx, deps) },
  );
}

/**
 * The row count is taken from the full list, not from the slice, so the screen can say how much it
 * leaves out. Were the cap 100, a list of 250 rows would arrive with 100 rows, `satirSayisi` 250
 * and `kesildi` true; one of exactly 100 rows is not marked as cut.
 */
const paketDto = (companyId: string, file: IadeDosyasi): IadeDosyasiDto => ({
  ...file,
  companyId,
  listeler: file.listeler.map(({ satirlar, ...list }) => ({
    ...list,
    satirlar: satirlar.slice(0, SCREEN_ROWS),
    satirSayisi: satirlar.length,
    kesildi: satirlar.length > SCREEN_ROWS,
  })),
});

async function documentOf(db: Db, request: IadeDosyasiIstegi) {
  const label = companyLabel(requireCompany(db, request.companyId));
  return paketBelgesi(await paketHazirla(db, request), label);
}

const KDV_IADE_DOSYA_RAPOR_TANIMI: ReportDefinition = {
  code: KDV_IADE_DOSYA_RAPOR_KODU,
  moduleId: 'uyum',
  title: 'KDV iade dosyası',
  description:
    'İade talebinin indirilecek KDV, satış ve iade faturası listeleri; 191 hesabıyla karşılaştırma.',
  permission: 'export',
  params: [
    COMPANY_PARAM,
    {
      key: 'tur',
      label: 'İade türü',
      type: 'secim',
      required: true,
      defaultValue: 'ihracat',
      options: KDV_IADE_TURLERI.map((value) => ({ value, label: KDV_IADE_TURU_TANIMLARI.value[value].ad })),
    },
    { key: 'donem', label: 'İade dönemi', type: 'metin', required: true, hint: IADE_DONEMI_IPUCU },
  ],
  // Report parameters arrive loosely typed, so they go through the same input schema as the
  // screen's request. Both ways in therefore accept the same kinds and periods.
  build(params, ctx) {
    const { data, error } = kdvIadeDosyaHazirla.input.safeParse({
      companyId: params.sirket,
      tur: params.tur,
      donem: textParam(params, 'donem'),
    });
    // The first schema issue becomes the message shown; the general text stands in when the issue
    // list is empty.
    if (!data)
      throw new ZvError('DOGRULAMA', error.issues[0]?.message ?? 'İade türü ve dönemi kontrol edin.');
    return documentOf(ctx.db, data);
  },
};

/** The analysis input is no report parameter, so the screen's export brings a definition of its own. */
async function produceAndAsk(
  { girdi, bicim, openAfter }: InputOf<typeof kdvIadeDosyaDisaAktar>,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<OutputChoice | null> {
  const { companyId: sirket, tur, donem } = girdi;
  const produced = await produceReport({
    env: envOf(ctx, deps),
    user: readerOf(ctx),
    now: ctx.nowDate,
    format: bicim,
    params: { sirket },
    definition: {
      ...KDV_IADE_DOSYA_RAPOR_TANIMI,
      params: [COMPANY_PARAM],
      // Closes over the already validated `girdi` and ignores the report parameters. That is why
      // the definition above can be narrowed to the company parameter alone.
      build: () => documentOf(ctx.db, girdi),
    },
  });
  // The kind and period were not among the parameters the report was produced with, so they are
  // put back here; without them the output choice would know the company alone.
  return chooseOutput(deps, { ...produced, params: { sirket, tur, donem } }, openAfter, ctx.db);
}
