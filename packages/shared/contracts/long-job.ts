import { z } from 'zod';

/** How far a long operation is, as its progress panel asks while the operation is still open. */
export const longJobStatusSchema = z.object({
  /** "yok": no such job of this user. */
  state: z.enum(['yok', 'calisiyor', 'bitti', 'iptal', 'hata']),
  step: z.string().nullable(),
  /** From 0 to 1; null while the work can't tell. */
  progress: z.number().min(0).max(1).nullable(),
  message: z.string().nullable(),
});
export type LongJobStatus = z.infer<typeof longJobStatusSchema>;
