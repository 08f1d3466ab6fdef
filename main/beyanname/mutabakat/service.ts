/*
 * Connects the reconciliation requests to the code that answers them. Slow work, such as parsing a
 * picked file or comparing it with the ledger, runs in a route's prepare step, and the handler
 * gets what that gave as its third argument. A picked file lives in a session: picking opens it,
 * the sheet and preview requests read it, and saving parses it again and closes it after the
 * commit. Comparisons are generators that withPauses runs with setImmediate, so other events get
 * their turn.
 */
import { setImmediate } from 'node:timers/promises';
import {
  mutabakatDosyaArsivle,
  mutabakatDosyaKaydet,
  mutabakatDosyalar,
  mutabakatDosyaSec,
  mutabakatOnizle,
  mutabakatSayfa,
} from '#shared/contracts/beyanname/mutabakat.ts';
import {
  type MutabakatSonucu,
  mutabakatEslestir,
  mutabakatKaydet,
  mutabakatKayit,
  mutabakatKayitArsivle,
  mutabakatKayitlar,
  mutabakatMuavinler,
} from '#shared/contracts/beyanname/mutabakat-sonucu.ts';
import type { ResultOf } from '#shared/contracts/define.ts';
import { withPauses } from '#shared/data/steps.ts';
import { muavinSecenekleri } from '../../belge/yevmiye/ledger-choice.ts';
import { type RowsAhead, writingAhead } from '../../db/rows-ahead.ts';
import { listReconciliationFiles } from '../../db/stores/beyanname/reconciliation-files.ts';
import { PickedLists } from '../../files/lists/picked-lists.ts';
import { LIST_FILTERS, type ReadList } from '../../files/lists/read-list.ts';
import { requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { ParseWorkerClient } from '../../runtime/threads/parse-worker-client.ts';
import type { ServiceDeps } from '../../service-deps.ts';
import { archiveList, type ListAhead, saveList, toDosyaDto, writeListAhead } from './list-files.ts';
import {
  type ParsedPick,
  parseSession,
  pickOf,
  previewOf,
  readMutabakatFile,
  requireSession,
  sampleRowsOf,
} from './picked-list.ts';
import { hesaplaMutabakat } from './reconcile.ts';
import { registerMutabakatReports } from './reports.ts';
import { archiveReconciliation, kayitOku, listSaved, type ReadMatch, saveReconciliation } from './saved.ts';

const DIALOG = {
  title: 'GİB portalından indirilen e-Fatura / e-Arşiv listesini seçin',
  filters: LIST_FILTERS,
  akis: mutabakatDosyaSec.name,
};

export function registerMutabakatService(router: Router, deps: ServiceDeps): void {
  registerMutabakatReports();
  registerListHandlers(router, deps);
  router.handle(mutabakatMuavinler, ({ companyId }, { db }) => muavinSecenekleri(db, companyId, null));
  router.handle(mutabakatEslestir, (_input, _ctx, result: MutabakatSonucu) => result, {
    prepare: (request, ctx) => withPauses(hesaplaMutabakat(ctx, request), setImmediate),
  });
  // Saving compares anew from eslestirme instead of taking figures back from the screen, so
  // saveReconciliation works on the records of that moment.
  router.handle(mutabakatKaydet, saveReconciliation, {
    prepare: ({ eslestirme }, ctx) => withPauses(hesaplaMutabakat(ctx, eslestirme), setImmediate),
  });
  router.handle(mutabakatKayitlar, (_input, _ctx, saved: ResultOf<typeof mutabakatKayitlar>) => saved, {
    prepare: (input, ctx) => withPauses(listSaved(input, ctx), setImmediate),
  });
  router.handle(mutabakatKayit, (_input, _ctx, saved: ReadMatch) => saved, {
    prepare: ({ id }, ctx) => withPauses(kayitOku(ctx, id), setImmediate),
  });
  router.handle(mutabakatKayitArsivle, archiveReconciliation);
}

/**
 * The handlers below share one worker and one set of sessions through their closure. A session
 * opened under one registration would be unknown to another.
 */
function registerListHandlers(router: Router, deps: ServiceDeps): void {
  const worker = new ParseWorkerClient(deps.logger);
  const sessions = new PickedLists({
    ended: 'Dosya seçimi oturumu sona erdi. Dosyayı yeniden seçin.',
    elsewhere: 'Dosya başka bir şirket için seçilmiş. Dosyayı yeniden seçin.',
  });

  // A session is tied to the company and the user of the pick, and opens once the file has been
  // read. A closed dialog gives null and opens none.
  router.handle(
    mutabakatDosyaSec,
    ({ companyId }, ctx, file: ReadList | null) =>
      file
        ? pickOf(ctx.db, sessions.open({ ...file, companyId, userId: ctx.requireUser().id }))
        : { status: 'iptal' as const },
    {
      async prepare() {
        const path = await deps.pickFile(DIALOG);
        return path ? readMutabakatFile(path, worker) : null;
      },
    },
  );
  router.handle(mutabakatSayfa, (input, ctx) => ({
    sampleRows: sampleRowsOf(requireSession(sessions, input, ctx), input.sheetIndex),
  }));
  router.handle(mutabakatOnizle, (_input, _ctx, parsed: ParsedPick) => previewOf(parsed), {
    prepare: (input, ctx) => parseSession(sessions, input, ctx),
  });
  router.handle(
    mutabakatDosyaKaydet,
    (input, ctx, list: ListAhead & { rows: RowsAhead }) => {
      // Checked again, since prepare has awaited the parsing and the company's state may have
      // changed meanwhile.
      requireActiveCompany(ctx, input.companyId);
      const saved = saveList(ctx, list, input);
      // Closing waits for the commit: if saving fails, the session is still there and the user can
      // save again without picking the file anew.
      ctx.afterCommit(() => sessions.close(list.session));
      return saved;
    },
    {
      prepare(input, ctx) {
        requireActiveCompany(ctx, input.companyId);
        // The rows are written before the handler runs, which leaves saveList less to do there.
        return writingAhead(ctx, async (rows) =>
          writeListAhead(rows, await parseSession(sessions, input, ctx), input),
        );
      },
      release: ({ rows }) => rows.release(),
    },
  );
  router.handle(mutabakatDosyalar, ({ companyId, includeArchived }, { db }) =>
    listReconciliationFiles(db, { companyId, statuses: includeArchived ? undefined : ['aktif'] }).map(
      toDosyaDto,
    ),
  );
  router.handle(mutabakatDosyaArsivle, archiveList);
}
