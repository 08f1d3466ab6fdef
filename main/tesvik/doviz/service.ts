/*
 * Connects the operations of the currency conversion support to the router and answers two of them
 * itself: the state of a company's files and the simulation of a sale. Where an operation has a
 * prepare step, that step runs first and its result reaches the handler as the third argument;
 * slow reading, file picking and copying are placed there. The state and the simulation write
 * nothing, and both check access to the company before they read its data. Other operations go to
 * the modules for records, documents, archiving, tasks and snapshots.
 */
import { setImmediate } from 'node:timers/promises';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  dovizAnliklar,
  dovizArsivle,
  dovizBelgeIndir,
  dovizBelgeKaydet,
  dovizBelgeYukle,
  dovizDondur,
  dovizDosyaKaydet,
  dovizDurum,
  dovizGorevOlustur,
  dovizIslemDurum,
  dovizIslemKaydet,
  dovizKalemKaydet,
  dovizLimitKaydet,
  dovizOdemeKaydet,
  dovizSimule,
} from '#shared/contracts/tesvik/doviz/operations.ts';
import { withPauses } from '#shared/data/steps.ts';
import { figure } from '#shared/money/figure.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { toFigureDto } from '#shared/wire/figure-dto.ts';
import { listDdFiles } from '../../db/stores/tesvik/doviz/files.ts';
import type { PickedFile } from '../../files/lists/read-picked.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { analizDegerleri } from '../../vergi/girdiler/analysis.ts';
import { requireFile } from './access.ts';
import { dovizAlertScanner } from './alerts.ts';
import { setDdStatus } from './archiving.ts';
import { noteCopy, pickDocument, saveCopy, saveDocument, uploadDocument } from './documents.ts';
import { destekDto } from './dto.ts';
import { durumSteps } from './file-state.ts';
import { ddParametreleri, islemHesabi, limitOkuyucu } from './inputs.ts';
import { saveFile, saveItem, saveLimitEntry, savePayment, saveSale } from './records.ts';
import { registerDovizDonusumReports } from './report.ts';
import { changeSaleState } from './sale-state.ts';
import { freezeFile, listSnapshots } from './snapshots.ts';
import { createTasks } from './tasks.ts';
import { saleDocuments } from './transaction-view.ts';
import { statusOf } from './values.ts';

/**
 * Besides the handlers this registers the alert scanner and the reports, so the alerts service in
 * deps must exist before the call.
 */
export function registerDovizDonusumService(router: Router, deps: ServiceDeps): void {
  deps.yonetim.alerts.registerScanner(dovizAlertScanner(deps.database));
  registerDovizDonusumReports();
  // The work is done in readState, which is asynchronous; the handler just passes its result on.
  router.handle(dovizDurum, (_input, _ctx, state: ResultOf<typeof dovizDurum>) => state, {
    prepare: readState,
  });
  router.handle(dovizSimule, simulate);
  router.handle(dovizDosyaKaydet, saveFile);
  router.handle(dovizKalemKaydet, saveItem);
  router.handle(dovizIslemKaydet, saveSale);
  router.handle(dovizIslemDurum, changeSaleState);
  router.handle(dovizBelgeKaydet, saveDocument);
  // The file is picked in the prepare step and may be null, so uploadDocument has to deal with a
  // picked file that isn't there.
  router.handle(
    dovizBelgeYukle,
    (input, ctx, picked: PickedFile | null) => uploadDocument(input, ctx, picked, deps),
    { prepare: (input, ctx) => pickDocument(input, ctx, deps) },
  );
  router.handle(dovizBelgeIndir, noteCopy, { prepare: (input, ctx) => saveCopy(input, ctx, deps) });
  router.handle(dovizLimitKaydet, saveLimitEntry);
  router.handle(dovizOdemeKaydet, savePayment);
  router.handle(dovizArsivle, setDdStatus);
  router.handle(dovizGorevOlustur, createTasks);
  router.handle(dovizDondur, freezeFile);
  router.handle(dovizAnliklar, listSnapshots);
}

/**
 * Builds the file list, the selected file's state and the suggested total assets in one answer. A
 * company without files gets selected: null and a reason that tells the user how to begin.
 */
async function readState(
  { companyId, fileId, periodId, includeArchived, sales, salesOffset: offset }: InputOf<typeof dovizDurum>,
  ctx: HandlerContext,
): Promise<ResultOf<typeof dovizDurum>> {
  ctx.assertCompanyAccess(companyId);
  const files = listDdFiles(ctx.db, companyId);
  // An unknown id, or one of another company, falls back to the first file of this company; with
  // no files the result is undefined.
  const selected = files.find(({ id }) => id === fileId) ?? files[0];
  const suggestions = suggestAssets(ctx, companyId, periodId);
  // Nothing is calculated at this point: the steps are run below by withPauses, which waits on
  // setImmediate in between so that a long file doesn't hold up the event loop.
  const steps =
    selected && durumSteps(ctx.db, selected, todayOf(ctx), { includeArchived, page: { sales, offset } });
  return {
    files: files.map((file) => ({ ...file, status: statusOf(file.status) })),
    selected: steps ? await withPauses(steps, setImmediate) : null,
    suggestions,
    reason: selected
      ? null
      : 'Bu şirket için henüz bir hazırlık dosyası açılmamış. “Yeni hazırlık dosyası” ile Ek-C düzenleme tarihini, net satış hasılatını ve aktif toplamını girerek başlayın.',
  };
}

/** Total assets by the period's analysis: what the company owes and what is its own. */
function suggestAssets(
  { db }: HandlerContext,
  companyId: string,
  periodId: string | null,
): ResultOf<typeof dovizDurum>['suggestions'] {
  // On a balance sheet, debts plus equity equal total assets: 600.000 + 400.000 suggests
  // 1.000.000. If either is unknown there is no suggestion, since half a sum would mislead. A
  // value of zero still counts, because the values are number objects and not plain numbers. The
  // sum is final only if both parts are, otherwise partial.
  const values = analizDegerleri(db, companyId, null, periodId);
  const { toplamYabanciKaynak: debts, ozKaynak: equity } = values ?? {};
  if (!values || !debts?.value || !equity?.value) return { totalAssets: null, sourceLabel: null };
  const exact = debts.status === 'kesin' && equity.status === 'kesin';
  return {
    totalAssets: toFigureDto(
      figure(debts.value.plus(equity.value), [...debts.sources, ...equity.sources], {
        unit: 'para',
        status: exact ? 'kesin' : 'kismi',
      }),
    ),
    sourceLabel: `Son analiz (${values.periodLabel}) mizanı: yabancı kaynak + özkaynak`,
  };
}

/**
 * Calculates a sale that isn't stored, with or without a file. Deductions are turned into JSON
 * text because the calculation takes them in that form, and the checklist is built from an empty
 * list of records, as for a sale with no document entered.
 */
function simulate(
  { companyId, fileId, deductions, ...sale }: InputOf<typeof dovizSimule>,
  ctx: HandlerContext,
): ResultOf<typeof dovizSimule> {
  // Needed on its own: without a fileId, requireFile isn't reached and nothing else would check
  // the company.
  ctx.assertCompanyAccess(companyId);
  const file = fileId ? requireFile(ctx, companyId, fileId) : null;
  const parameters = ddParametreleri(ctx.db);
  const today = todayOf(ctx);
  // Without a file no limits are read, and the calculation gets null in their place.
  const limitsOn = file && limitOkuyucu(ctx.db, companyId, today, parameters);
  const result = islemHesabi(
    { ...sale, deductionsJson: canonicalJson(deductions) },
    parameters,
    limitsOn,
    file?.formDate ?? null,
  );
  return {
    calculation: destekDto(result, sale.kind),
    documents: saleDocuments(sale, [], { today, parameters }),
    documentNote:
      'Belge listesi işlem türüne göre hazırlanmış kontrol taslağıdır; talimat ve ekleriyle karşılaştırın. Simülasyon kayıt yazmaz ve limit tüketmez.',
  };
}
