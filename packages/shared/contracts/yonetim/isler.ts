/*
 * Declares the list of scheduled jobs with their latest runs, and the operation that runs one at
 * once. Both describe a job by the schema from system.ts, so a job looks the same here as in the
 * system status.
 */
import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { scheduledJob } from './system.ts';

/**
 * The ways a run can end. The list adds 'yarim' for runs without an end; isler.run leaves it out,
 * because it answers only after the job has finished.
 */
const JOB_STATUSES = ['basarili', 'atlandi', 'kismen', 'hata'] as const;

export const islerList = defineProcedure({
  name: 'isler.list',
  description: 'Zamanlanmış işleri son sonuçlarıyla ve en yeni çalışmaları verir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: z.object({
    jobs: z.array(scheduledJob),
    /** The newest first. */
    runs: z.array(
      z.object({
        id: z.string(),
        jobId: z.string(),
        startedAt: z.string(),
        finishedAt: z.string().nullable(),
        message: z.string().nullable(),
        /** "yarim": runs now, or was cut off by the end of the program. */
        status: z.enum([...JOB_STATUSES, 'yarim']),
      }),
    ),
  }),
  permission: 'read',
  module: 'yonetim',
});

/**
 * The answer carries the job itself, so its row can be redrawn without fetching the list again.
 */
export const islerRun = defineProcedure({
  name: 'isler.run',
  description:
    'Zamanlanmış bir işi hemen çalıştırır ve bitmesini bekler. Çalışan bir iş yeniden başlatılmaz.',
  input: z.object({ jobId: z.string() }),
  output: z.object({
    ok: z.boolean(),
    message: z.string().nullable(),
    status: z.enum(JOB_STATUSES),
    job: scheduledJob,
  }),
  permission: 'edit',
  module: 'yonetim',
  audit: true,
  periodExempt: 'Zamanlanmış işler muhasebe tutarını değiştirmez.',
});

export const islerContracts = [islerList, islerRun] as const;
