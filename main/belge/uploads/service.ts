/*
 * Registers the upload calls on the router: open a picked file, read it again with answers, and
 * close it. The slow work sits in prepare, whose result reaches the handler as its third argument;
 * the handler then opens the session or builds the reply. A file enters sessions only after it was
 * read, so a failed reading leaves none open.
 */
import {
  type UploadKind,
  yuklemeDosyaAc,
  yuklemeKapat,
  yuklemeYenidenOku,
} from '#shared/contracts/belge/yukleme-oturumu.ts';
import type { FileFilter } from '#shell/types.ts';
import { requirePeriod } from '../../analiz/context/records.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { readAgain, readUpload } from './read-upload.ts';
import type { AnalizRuntime } from './runtime.ts';
import { sessionDto } from './session-dto.ts';
import type { ReadUpload, UploadSession } from './sessions.ts';

const DIALOGS: Readonly<Record<UploadKind, { title: string; filters: readonly FileFilter[] }>> = {
  dosya: {
    title: 'Mizan, mali tablo veya beyanname dosyasını seçin',
    filters: [{ name: 'Excel, CSV ve PDF dosyaları', extensions: ['xlsx', 'xls', 'csv', 'txt', 'pdf'] }],
  },
  spread: {
    title: 'Spread şablonunu seçin',
    filters: [{ name: 'Excel dosyaları', extensions: ['xlsx', 'xls'] }],
  },
};

export function registerUploadHandlers(runtime: AnalizRuntime): void {
  const { router, deps, sessions, jobs } = runtime;
  router.handle(
    yuklemeDosyaAc,
    ({ companyId, kind }, ctx, read: ReadUpload | null) => {
      // prepare gave null because the dialog brought no path: a cancel, not an error.
      if (!read) return { status: 'iptal' } as const;
      const openedAtMs = ctx.nowDate.getTime();
      const session = sessions.open({ ...read, companyId, kind, userId: ctx.requireUser().id, openedAtMs });
      return { status: 'ok', session: sessionDto(ctx, session) } as const;
    },
    {
      async prepare({ companyId, kind, jobId }, ctx) {
        const company = requireCompany(ctx.db, companyId);
        const path = await deps.pickFile({ ...DIALOGS[kind], akis: yuklemeDosyaAc.name });
        if (!path) return null;
        // The job hands readUpload its signal and progress, and while it runs activityOf reports
        // each company as busy.
        return jobs.run(jobId, ctx.requireUser().id, (job) => readUpload(runtime, path, kind, company, job));
      },
    },
  );
  router.handle(yuklemeYenidenOku, (_input, ctx, session: UploadSession) => sessionDto(ctx, session), {
    async prepare({ token, periodId, answers }, ctx) {
      const session = sessions.get(token, ctx.requireUser().id, ctx.nowDate.getTime());
      const company = requireCompany(ctx.db, session.companyId);
      const period = periodId ? requirePeriod(ctx, periodId, company.id) : null;
      // The reply is built from a copy with the new outcome; the held session keeps its first one.
      // Answers are not stored either, so a later call has to bring all of them again.
      return { ...session, outcome: await readAgain(runtime, session, company, { answers, period }) };
    },
  });
  router.handle(yuklemeKapat, ({ token }, ctx) => {
    sessions.close(token, ctx.requireUser().id);
    return { ok: true } as const;
  });
}
