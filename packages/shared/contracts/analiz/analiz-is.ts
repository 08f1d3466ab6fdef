import { z } from 'zod';
import { defineProcedure } from '../define.ts';
import { longJobStatusSchema } from '../long-job.ts';

/** Names a long operation: the window makes the id before it calls, so that it can watch and cancel meanwhile. */
export const jobIdSchema = z.string().min(1).max(100);

/** Asking how far a long operation is, and stopping it. */
export const longJobOperation = {
  input: z.object({ jobId: jobIdSchema }),
  output: longJobStatusSchema,
  permission: 'read',
} as const;

export const analizIsDurum = defineProcedure({
  name: 'analizIs.durum',
  description:
    'Kullanıcının başlattığı yükleme ya da analiz işinin ne kadar ilerlediğini verir. Hiçbir kaydı değiştirmez.',
  ...longJobOperation,
});

export const analizIsIptal = defineProcedure({
  name: 'analizIs.iptal',
  description: 'Kullanıcının başlattığı yükleme ya da analiz işini durdurur; durdurulan iş kayıt yazmaz.',
  ...longJobOperation,
});

export const analizIsContracts = [analizIsDurum, analizIsIptal] as const;
