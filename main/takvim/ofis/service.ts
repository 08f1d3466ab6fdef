/*
 * Binds the office contracts to their handlers on one router: four views that read, ten record
 * handlers that write, and one action that opens a mail draft. Startup code calls
 * `registerOfisService` once with the router and the shared deps, and the same call offers the
 * office report and the summary provider kept under `OFIS_REPORT_CODE`. The views can also be
 * registered on their own, without the writes or the mail action. The view handlers and the mail
 * action turn their input into options through `viewOptions`, so the letter comes from the same
 * builder that feeds the document request view.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  ofisBelgeKaydet,
  ofisBeyanKaydet,
  ofisDurumDegistir,
  ofisIsKaydet,
  ofisMukellefKaydet,
  ofisSozlesmeKaydet,
  ofisTahsilatKaydet,
  ofisTakvimdenIsOlustur,
  ofisUcretKaydet,
  ofisYukumlulukKaydet,
} from '#shared/contracts/takvim/ofis-records.ts';
import {
  ofisBelgeIsteme,
  ofisBelgePostasi,
  ofisDonemIsleri,
  ofisPortfoy,
  ofisSozlesmeAlacak,
} from '#shared/contracts/takvim/ofis-views.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { OFIS_REPORT_CODE } from '#shared/takvim/ofis/vocabulary.ts';
import { registerOzetSaglayici } from '../../rapor/assessment/providers.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { assertShareUrl, buildMailto } from '../../rapor/sharing/channels/links.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { saveClient, saveContract, saveDocRequest, saveFee, saveObligation, savePayment } from './clients.ts';
import { viewOptions } from './data.ts';
import { officeEvaluation, officeReport } from './report.ts';
import { setOfisStatus } from './status.ts';
import { buildBelgeIstemeView, buildPortfoyView, buildSozlesmeAlacakView } from './views.ts';
import { createFromCalendar, saveFiling, saveWork } from './work-items.ts';
import { buildDonemIsleriView } from './work-view.ts';

export function registerOfisService(router: Router, deps: ServiceDeps): void {
  registerOfisViews(router);
  // The handler is synchronous and only answers ok; finding the letter and waiting for the mail
  // program happen in `prepare`.
  router.handle(ofisBelgePostasi, () => ({ ok: true }) as const, {
    prepare: (input, ctx) => openLetter(input, ctx, deps),
  });
  registerOfisRecordHandlers(router);
  offerReports(officeReport);
  registerOzetSaglayici(OFIS_REPORT_CODE, officeEvaluation);
}

export function registerOfisViews(router: Router): void {
  const aside = true;
  router.handle(ofisPortfoy, (input, ctx) => buildPortfoyView(ctx.db, viewOptions(input, ctx)), { aside });
  router.handle(ofisDonemIsleri, (input, ctx) => buildDonemIsleriView(ctx.db, viewOptions(input, ctx)), {
    aside,
  });
  router.handle(ofisBelgeIsteme, (input, ctx) => buildBelgeIstemeView(ctx.db, viewOptions(input, ctx)), {
    aside,
  });
  router.handle(
    ofisSozlesmeAlacak,
    (input, ctx) => buildSozlesmeAlacakView(ctx.db, viewOptions(input, ctx)),
    { aside },
  );
}

function registerOfisRecordHandlers(router: Router): void {
  router.handle(ofisMukellefKaydet, saveClient);
  router.handle(ofisYukumlulukKaydet, saveObligation);
  router.handle(ofisTakvimdenIsOlustur, createFromCalendar);
  router.handle(ofisIsKaydet, saveWork);
  router.handle(ofisBeyanKaydet, saveFiling);
  router.handle(ofisBelgeKaydet, saveDocRequest);
  router.handle(ofisSozlesmeKaydet, saveContract);
  router.handle(ofisUcretKaydet, saveFee);
  router.handle(ofisTahsilatKaydet, savePayment);
  router.handle(ofisDurumDegistir, setOfisStatus);
}

/** The window opens no mail links itself, and hands none over: the letter is written here from the records. */
async function openLetter(
  { companyId, periodLabel }: InputOf<typeof ofisBelgePostasi>,
  ctx: HandlerContext,
  deps: ServiceDeps,
): Promise<void> {
  // Only the company and period come from the caller. Recipient, subject and body are rebuilt from
  // the records, with archived ones not asked for.
  const { drafts } = buildBelgeIstemeView(ctx.db, viewOptions({ companyId, includeArchived: false }, ctx));
  // The label must equal the draft's exactly, so a difference of one space ends in BULUNAMADI.
  const letter = drafts.find((draft) => draft.periodLabel === periodLabel);
  if (!letter) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Belge isteme metni'));
  const { companyEmail, subject, body } = letter;
  // A client without an e-mail address still gets a draft, with an empty recipient list for the
  // user to fill in. The link is built and checked outside the `try`, so a failure here is not
  // reported as a missing mail program.
  const link = assertShareUrl(buildMailto({ to: companyEmail ? [companyEmail] : [], cc: [], subject, body }));
  try {
    await deps.yonetim.platform.share.openExternal(link);
  } catch {
    throw new ZvError(
      'DOGRULAMA',
      'Varsayılan posta programı açılamadı. Metni kopyalayıp kendi iletinize yapıştırın.',
    );
  }
}
