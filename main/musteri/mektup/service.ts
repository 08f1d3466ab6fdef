/*
 * Registers the requests for balance confirmation letters and takes a letter through sending,
 * reminders, the reply, a task for the difference and archiving. A handler with a prepare step
 * gets that step's result as its third argument. The handlers that change a letter load it first,
 * check its state or the dates given, and then store the change. Letter and task point at each
 * other, the letter by taskId and the task by a source key built from the letter's id, and a
 * changed reply has to keep both in step.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  cariMutabakatAdaylar,
  cariMutabakatArsivle,
  cariMutabakatGonderildi,
  cariMutabakatGorevOlustur,
  cariMutabakatHatirlatma,
  cariMutabakatListe,
  cariMutabakatUret,
  cariMutabakatYanit,
} from '#shared/contracts/musteri/cari-mutabakat.ts';
import { addDays } from '#shared/dates/iso-date.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { bakiyeMetni } from '#shared/musteri/mektup/balances.ts';
import {
  CARI_MUTABAKAT_GOREV_KAYNAGI,
  CARI_MUTABAKAT_ROTA,
  karsiBakiyeIsaretli,
} from '#shared/musteri/mektup/codes.ts';
import { GOREV_VARSAYILAN_UFUK_GUN, LONGEST_TASK_NOTE, LONGEST_TASK_TITLE } from '#shared/nakit/tasks.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { reconciliationLetters, tasks } from '../../db/schema/index.ts';
import {
  findActiveLetterForScope,
  listReconciliationLetters,
  type ReconciliationLetterRow,
} from '../../db/stores/musteri/reconciliation-letters.ts';
import { findTasks, listTasksBySource, type TaskRow } from '../../db/stores/takvim/tasks.ts';
import { offerReports } from '../../rapor/definitions/registry.ts';
import { judgeSettled } from '../../rapor/definitions/settled-records.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { assertCustomerAccess } from '../access.ts';
import { type ArchiveChange, setArchived } from '../archiving.ts';
import { letterReport } from './document.ts';
import {
  changeLetter,
  mektupDto,
  mektupOzeti,
  requireActiveLetter,
  requireLetter,
  requireLetterPeriod,
  requireReminderNotPast,
} from './letters.ts';
import { candidatesToWrite, hesaplaAdaylar, prepareLetters } from './prepare.ts';
import { type OutdatedLetter, outdatedLetters } from './settled.ts';

export function registerCariMutabakatService(router: Router): void {
  offerReports(letterReport);
  // Judges a single letter with the same outdatedLetters the list uses, so both give the same
  // text. Null means there is nothing to say about the letter.
  judgeSettled(
    reconciliationLetters,
    async ({ db }, letter) => (await outdatedLetters(db, [letter])).get(letter.id)?.text ?? null,
  );
  router.handle(cariMutabakatAdaylar, (_input, _ctx, candidates) => candidates, { prepare: hesaplaAdaylar });
  // The judgement is asynchronous and therefore runs as the prepare step; list itself stays
  // synchronous.
  router.handle(cariMutabakatListe, list, {
    prepare: (filter, ctx) => outdatedLetters(ctx.db, lettersOf(filter, ctx)),
  });
  router.handle(cariMutabakatUret, prepareLetters, { prepare: candidatesToWrite });
  router.handle(cariMutabakatGonderildi, markSent);
  router.handle(cariMutabakatHatirlatma, setReminder);
  router.handle(cariMutabakatYanit, recordReply);
  router.handle(cariMutabakatGorevOlustur, openTask);
  router.handle(cariMutabakatArsivle, setStatus);
}

/**
 * Used by both the prepare step and the handler of the list, so the access check runs in each.
 * Without a periodId the letters aren't limited to a period.
 */
function lettersOf(
  { companyId, periodId, includeArchived }: InputOf<typeof cariMutabakatListe>,
  ctx: HandlerContext,
) {
  assertCustomerAccess(ctx);
  const period = periodId ? requireLetterPeriod(ctx, companyId, periodId) : undefined;
  return listReconciliationLetters(ctx.db, { companyId, period, includeArchived });
}

/**
 * Reads the rows again instead of taking them from the prepare step. A letter that wasn't there to
 * be judged has no entry in outdated, so it gets no text and doesn't count as settled in the
 * summary.
 */
function list(
  filter: InputOf<typeof cariMutabakatListe>,
  ctx: HandlerContext,
  outdated: ReadonlyMap<string, OutdatedLetter>,
) {
  const bugun = todayOf(ctx);
  const rows = lettersOf(filter, ctx);
  const cancelled = new Set(
    findTasks(
      ctx.db,
      rows.flatMap(({ taskId }) => taskId ?? []),
    ).flatMap(({ id, status }) => (status === 'iptal' ? id : [])),
  );
  // The cancelled task is hidden only in the answer; the stored letter keeps its taskId.
  const items = rows.map((row) => {
    // Whoever cancels a task leaves the difference to somebody else.
    const taskId = row.taskId && cancelled.has(row.taskId) ? null : row.taskId;
    return mektupDto({ ...row, taskId }, bugun, outdated.get(row.id)?.text);
  });
  return { bugun, items, ozet: mektupOzeti(items, ({ id }) => outdated.get(id)?.isSettled === true) };
}

/**
 * Today itself is allowed. The error is tied to the field tarih, the name both callers use for
 * their date in the request.
 */
function requireNotFuture(ctx: HandlerContext, date: string, label: string): void {
  if (date > todayOf(ctx))
    throw fieldError('tarih', `${label} bugünden sonra olamaz. Gerçekleşmiş tarihi girin.`);
}

/**
 * A letter already marked as sent may be marked again, which replaces its date and channel. Once a
 * reply is recorded this is refused, because it would set the stage back from yanit_geldi to
 * gonderildi.
 */
function markSent(
  { id, version, tarih, kanal, hatirlatmaTarihi }: InputOf<typeof cariMutabakatGonderildi>,
  ctx: HandlerContext,
) {
  const letter = requireActiveLetter(ctx, id);
  if (letter.stage === 'yanit_geldi')
    throw new ZvError(
      'DOGRULAMA',
      'Bu mektubun yanıtı zaten işlenmiş; gönderildi olarak yeniden işaretlenemez.',
    );
  requireNotFuture(ctx, tarih, 'Gönderim tarihi');
  requireReminderNotPast(ctx, hatirlatmaTarihi);
  // Leaving out the reminder date keeps the one the letter has; removing it is the work of
  // setReminder.
  return changeLetter(
    ctx,
    letter,
    version,
    {
      stage: 'gonderildi',
      sentAt: tarih,
      sentChannel: kanal,
      reminderDate: hatirlatmaTarihi ?? letter.reminderDate,
    },
    'Mektup gönderildi olarak işaretlendi',
  );
}

function setReminder(
  { id, version, hatirlatmaTarihi: reminderDate }: InputOf<typeof cariMutabakatHatirlatma>,
  ctx: HandlerContext,
) {
  const letter = requireActiveLetter(ctx, id);
  if (letter.stage === 'yanit_geldi')
    throw new ZvError('DOGRULAMA', 'Yanıtı gelmiş mektup için hatırlatma tarihi değiştirilemez.');
  requireReminderNotPast(ctx, reminderDate);
  // Unlike in markSent, an empty date is stored as it is and so clears the reminder.
  return changeLetter(
    ctx,
    letter,
    version,
    { reminderDate },
    reminderDate ? 'Hatırlatma tarihi değiştirildi' : 'Hatırlatma tarihi kaldırıldı',
  );
}

type Reply = InputOf<typeof cariMutabakatYanit>;

/**
 * Gives the other side's balance with a sign, on the same scale as ownMinor, so that recordReply
 * can subtract the two. An agreeing reply returns our own balance and ignores any amount sent
 * along, which makes the difference zero.
 */
function reportedBalance({ yanit, karsiBakiyeMinor, karsiYon }: Reply, ownMinor: number): number {
  if (yanit === 'mutabik') return ownMinor;
  // Compared with null because 0 is a valid reported balance; even then a side must be given.
  if (karsiBakiyeMinor === null || !karsiYon)
    throw fieldError(
      'karsiBakiyeMinor',
      'Mutabık değilse karşı tarafın bildirdiği bakiyeyi ve yönünü girin.',
    );
  const reported = karsiBakiyeIsaretli(karsiBakiyeMinor, karsiYon);
  // Keeps a "not agreed" reply from being stored with a difference of zero.
  if (reported === ownMinor)
    throw fieldError(
      'karsiBakiyeMinor',
      'Bildirilen bakiye bizim kayıtlarımızdaki bakiyeyle aynı. Fark yoksa yanıtı "Mutabık" olarak kaydedin.',
    );
  return reported;
}

/**
 * A reply may be recorded again over an earlier one, as the stage isn't checked. With our balance
 * at 150000 and a reported 120000, the stored difference is -30000: negative means the other side
 * reports the smaller signed value.
 */
function recordReply(reply: Reply, ctx: HandlerContext) {
  const letter = requireActiveLetter(ctx, reply.id);
  requireNotFuture(ctx, reply.tarih, 'Yanıt tarihi');
  const reported = reportedBalance(reply, letter.balanceMinor);
  const answer = {
    stage: 'yanit_geldi',
    replyKind: reply.yanit,
    repliedAt: reply.tarih,
    replyBalanceMinor: reported,
    replyDifferenceMinor: reported - letter.balanceMinor,
    replyExplanation: reply.aciklama,
  } as const;
  // Runs before the letter is changed, since it needs the old reply beside the new one and its
  // result goes into the same change. A letter without a task skips it and stays without one.
  const taskId = letter.taskId && followAnswer(ctx, letter, { ...letter, ...answer });
  return changeLetter(
    ctx,
    letter,
    reply.version,
    { ...answer, taskId },
    reply.yanit === 'mutabik' ? 'Karşı taraf mutabık' : 'Karşı taraf mutabık değil; fark kaydedildi',
  );
}

/**
 * Builds the title and note from the letter alone, so the same letter gives the same texts each
 * time. followAnswer depends on this to recognise a text nobody has edited; after a change of
 * wording here, tasks opened earlier would count as edited.
 */
function taskTexts(letter: ReconciliationLetterRow) {
  const { counterpartyName, letterNo, currency, replyExplanation } = letter;
  // The title tells only the size of the difference; which side reports what can be read from the
  // two balances in the note.
  const difference = formatMoneyMinor(Math.abs(letter.replyDifferenceMinor ?? 0), currency);
  const lines = [
    `Mektup ${letterNo}; bakiye tarihi ${formatDateTR(letter.asOfDate)}.`,
    `Bizim kayıtlarımız: ${bakiyeMetni(letter)}.`,
    `Karşı tarafın bildirdiği: ${bakiyeMetni({ balanceMinor: letter.replyBalanceMinor ?? 0, currency })}.`,
    ...(replyExplanation ? [`Karşı tarafın açıklaması: ${replyExplanation}`] : []),
    'Kaynak: Müşteri · Cari mutabakat mektupları.',
  ];
  // Cutting happens here, not at the caller, so that followAnswer compares texts of the stored
  // length. The difference stands last in the title and is the first thing lost when a name is
  // very long.
  return {
    title: `Cari mutabakat farkı: ${counterpartyName} · ${letterNo} (${difference})`.slice(
      0,
      LONGEST_TASK_TITLE,
    ),
    note: lines.join('\n').slice(0, LONGEST_TASK_NOTE),
  };
}

/**
 * The key must be built exactly as openTask stores it in sourceKey, or the tasks of a letter are
 * no longer found.
 */
const tasksOf = ({ db }: HandlerContext, { id, companyId }: ReconciliationLetterRow): TaskRow[] =>
  listTasksBySource(db, {
    companyId,
    sourceScreen: CARI_MUTABAKAT_GOREV_KAYNAGI,
    sourceKeys: [`mektup:${id}`],
  });

/** An open task tells of the difference as it is now, and ends with it; one that was done has dealt with the old one. */
function followAnswer(
  ctx: HandlerContext,
  before: ReconciliationLetterRow,
  after: ReconciliationLetterRow,
): string | null {
  // The same balance means the same difference, so the task and the link to it stay as they are.
  if (before.replyBalanceMinor === after.replyBalanceMinor) return before.taskId;
  const task = tasksOf(ctx, before).find(({ status }) => status === 'acik');
  // With no open task left, the letter lets go of the old one, which leaves openTask free to open
  // another for the new difference.
  if (!task) return null;
  const { id, version, companyId } = task;
  const [told, now] = [taskTexts(before), taskTexts(after)];
  // A difference other than zero rewrites the title and the note separately, each only if it still
  // equals the text generated from the old reply, so a user's edits survive. Going from -30000 to
  // -10000 changes the amount in an unedited title. A difference of 0 closes the task and leaves
  // its texts alone.
  const change = after.replyDifferenceMinor
    ? {
        title: task.title === told.title ? now.title : task.title,
        note: task.note === told.note ? now.note : task.note,
      }
    : ({ status: 'tamamlandi', completedAt: ctx.now } as const);
  const saved = saveWithHistory(tasks, { id, version, ...change }, ctx.repo, 'Karşı tarafın yanıtı değişti');
  auditRecord(ctx, { table: 'tasks', id, companyId, before: task, after: saved });
  return id;
}

/**
 * Opens at most one task for a difference: if one is already there, the answer is zaten-var and no
 * new task is saved.
 */
function openTask(
  { id, version, vade }: InputOf<typeof cariMutabakatGorevOlustur>,
  ctx: HandlerContext,
): ResultOf<typeof cariMutabakatGorevOlustur> {
  const letter = requireActiveLetter(ctx, id);
  if (letter.replyKind !== 'mutabik_degil')
    throw new ZvError(
      'DOGRULAMA',
      'Görev yalnız "mutabık değil" yanıtı kaydedilmiş mektup için açılır. Önce karşı tarafın yanıtını kaydedin.',
    );
  const { companyId } = letter;
  const [sourceScreen, sourceKey] = [CARI_MUTABAKAT_GOREV_KAYNAGI, `mektup:${id}`] as const;
  // Counts an open task even when the letter doesn't point to it, and the linked task even when it
  // is no longer open. Only the first kind needs a change to the letter, to store the link.
  const known = tasksOf(ctx, letter).find((task) => task.status === 'acik' || task.id === letter.taskId);
  if (known)
    return {
      durum: 'zaten-var',
      mektup:
        known.id === letter.taskId
          ? mektupDto(letter, todayOf(ctx))
          : changeLetter(ctx, letter, version, { taskId: known.id }, 'Mevcut görev mektuba bağlandı'),
    };

  // Without a due date in the request, the default horizon for this source is counted from today.
  const dueDate = vade ?? addDays(todayOf(ctx), GOREV_VARSAYILAN_UFUK_GUN[sourceScreen]);
  // The task is saved before the letter, because the letter stores the id that this save returns.
  const task = saveWithHistory(
    tasks,
    {
      ...taskTexts(letter),
      companyId,
      dueDate,
      priority: 'normal',
      status: 'acik',
      sourceScreen,
      sourceKey,
      sourceRoute: CARI_MUTABAKAT_ROTA,
    },
    ctx.repo,
    'Cari mutabakat farkından görev açıldı',
  );
  auditRecord(ctx, { table: 'tasks', id: task.id, companyId, after: task });
  return {
    durum: 'olusturuldu',
    mektup: changeLetter(ctx, letter, version, { taskId: task.id }, 'Fark için görev açıldı'),
  };
}

/**
 * Loads the letter with requireLetter instead of requireActiveLetter, since an archived one must
 * be found to be restored.
 */
function setStatus(change: ArchiveChange, ctx: HandlerContext) {
  const letter = requireLetter(ctx, change.id);
  // The search runs only when an archived letter is to become active again; otherwise other is
  // false. Without it, restoring could leave two active letters for one scope, as a new one may
  // have been written while this one was archived.
  const other =
    letter.status === 'arsiv' && change.status === 'aktif' && findActiveLetterForScope(ctx.db, letter);
  if (other)
    throw new ZvError(
      'DOGRULAMA',
      `Aynı cari, tür, dönem ve tarih için etkin mektup var (${other.letterNo}); bu mektubu arşivden çıkarmak için önce onu arşive alın.`,
    );
  return mektupDto(
    setArchived(ctx, reconciliationLetters, letter, change, { companyId: letter.companyId }),
    todayOf(ctx),
  );
}
