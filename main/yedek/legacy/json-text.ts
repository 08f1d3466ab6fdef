import { z } from 'zod';

/** The former program kept structured values as JSON texts. */
export const jsonText = z.string().transform((text, context): unknown => {
  try {
    return JSON.parse(text);
  } catch {
    context.addIssue('Kaydın içeriği okunamıyor.');
    return z.NEVER;
  }
});

/** The content of a finance entry; `data` differs by the entry's kind. */
export const entryPayload = <Data extends z.ZodType>(data: Data) =>
  jsonText.pipe(z.object({ company: z.string(), updatedAt: z.string(), data }));
