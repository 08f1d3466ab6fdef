/*
 * Turns what is still open on a file's sales into tasks: documents not yet recorded and support
 * not yet entered as paid. Each open step has a key made from the sale and the document, and that
 * key is stored on the task. Before writing, the keys are compared with those of existing tasks,
 * so the operation can be repeated without duplicates. New tasks are saved with history and
 * audited one by one.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type { dovizGorevOlustur } from '#shared/contracts/tesvik/doviz/operations.ts';
import { atOnce } from '#shared/data/steps.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { LONGEST_TASK_NOTE, LONGEST_TASK_TITLE } from '#shared/nakit/tasks.ts';
import { DD_ISLEM_TURU_ADLARI, isYuruyenIslem } from '#shared/parametre/doviz/islem-turleri.ts';
import {
  DD_GOREV_UFUK_GUN,
  DOVIZ_DONUSUM_GOREV_KAYNAGI,
  dovizDosyaYolu,
} from '#shared/tesvik/doviz/yerler.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { tasks } from '../../db/schema/index.ts';
import { listTasksBySource } from '../../db/stores/takvim/tasks.ts';
import { ddStepKey } from '../../db/stores/tesvik/doviz/steps.ts';
import { listDdTransactions } from '../../db/stores/tesvik/doviz/transactions.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { requireOpenFile } from './access.ts';
import { ddParametreleri } from './inputs.ts';
import { type AssessedSale, assessSales } from './transaction-view.ts';

/**
 * The key must stay the same from run to run, since it is what ties a step to its task. A null
 * dueDate means that no legal date could be worked out.
 */
interface OpenStep {
  key: string;
  title: string;
  dueDate: string | null;
  note: string;
}

/** The documents that a sale still lacks, and its support while nobody has recorded it as paid. */
function openSteps({ row, documents, payment, payments }: AssessedSale): OpenStep[] {
  const { id, kind, saleDate, currency, state } = row;
  const label = `${DD_ISLEM_TURU_ADLARI[kind]} · ${saleDate} · ${currency}`;
  // Whatever isn't recorded counts as open, a prepared draft included.
  const steps = documents.satirlar
    .filter(({ durum }) => durum !== 'kayitli')
    .map(({ kod, ad, aciklama, sonGun }) => ({
      key: ddStepKey(id, kod),
      title: `Belgeyi tamamla: ${ad} (${label})`,
      dueDate: sonGun,
      note: `${aciklama} Belge imzalı veya onaylı olarak kaydedilene kadar eksik sayılır.`,
    }));
  // Support is followed up from the moment the sale is realised. One payment of kind odendi ends
  // it whatever its amount; a payment of kind iade doesn't. The key has null where a document's
  // code would stand, which sets it apart from the document steps of the same sale.
  if (state === 'gerceklesti' && !payments.some((one) => one.kind === 'odendi'))
    steps.push({
      key: ddStepKey(id, null),
      title: `Destek ödemesini takip et (${label})`,
      dueDate: payment.sonGun,
      note: 'Banka destek ödemesini yaptığında ödeme kaydını girin; program ödeme yapmaz.',
    });
  return steps;
}

/**
 * Put in front of the note when the due date is a suggestion, so the user doesn't take it for a
 * legal one. The space at the end separates it from the note.
 */
const WITHOUT_LEGAL_DATE =
  'Bu belge için yasal gün sayısı hesaplanamadı (talimat süre vermiyor ya da süre parametresi defterde yok); vade önerilen takip tarihidir. ';

export function createTasks(
  { companyId, fileId }: InputOf<typeof dovizGorevOlustur>,
  ctx: HandlerContext,
): ResultOf<typeof dovizGorevOlustur> {
  // Comes before the sales are read, so a file that is refused yields no tasks at all.
  const { formDate } = requireOpenFile(ctx, companyId, fileId);
  const today = todayOf(ctx);
  const sales = listDdTransactions(ctx.db, fileId).filter(({ state }) => isYuruyenIslem(state));
  // Runs the assessment in one go, since this handler is synchronous. Limits and bank names are
  // left empty because openSteps uses neither.
  const assessed = atOnce(
    assessSales(ctx.db, sales, {
      today,
      parameters: ddParametreleri(ctx.db),
      limitsOn: null,
      bankNames: new Map(),
      formDate,
    }),
  );
  const steps = assessed.flatMap(openSteps);
  // Existing tasks are searched by company, source screen and key. A file with nothing open gives
  // an empty list of keys, and the counts at the end are all zero.
  const known = new Set(
    listTasksBySource(ctx.db, {
      companyId,
      sourceScreen: DOVIZ_DONUSUM_GOREV_KAYNAGI,
      sourceKeys: steps.map(({ key }) => key),
    }).map(({ sourceKey }) => sourceKey),
  );
  const missing = steps.filter(({ key }) => !known.has(key));
  for (const { key, title, dueDate, note } of missing) {
    // Dates are ISO text, so comparing them as strings follows the calendar: on 2026-12-10 a due
    // date of 2026-12-05 gives high priority, while one of today stays normal. Without a legal
    // date the task is due DD_GOREV_UFUK_GUN days from today, at normal priority. Title and note
    // are cut to the longest permitted length; the warning about the date stands first, so cutting
    // shortens the text behind it.
    const task = saveWithHistory(
      tasks,
      {
        companyId,
        title: title.slice(0, LONGEST_TASK_TITLE),
        assigneeUserId: null,
        dueDate: dueDate ?? addDays(today, DD_GOREV_UFUK_GUN),
        priority: dueDate && dueDate < today ? 'yuksek' : 'normal',
        note: ((dueDate ? '' : WITHOUT_LEGAL_DATE) + note).slice(0, LONGEST_TASK_NOTE),
        status: 'acik',
        sourceScreen: DOVIZ_DONUSUM_GOREV_KAYNAGI,
        sourceKey: key,
        sourceRoute: dovizDosyaYolu(fileId, 'basvuru'),
        responsibleRole: 'Finans sorumlusu',
      },
      ctx.repo,
      'Döviz dönüşüm desteği belge takibinden göreve dönüştürüldü',
    );
    auditRecord(ctx, {
      table: 'tasks',
      id: task.id,
      companyId,
      after: { title: task.title, dueDate: task.dueDate },
    });
  }
  // With 5 open steps of which 2 already have tasks, created is 3 and existing 2. The last count
  // covers the new tasks alone, so a repeated run reports 0.
  return {
    created: missing.length,
    existing: steps.length - missing.length,
    withoutLegalDueDate: missing.filter(({ dueDate }) => !dueDate).length,
  };
}
