import { z } from 'zod';
import { ISSUE_SEVERITIES } from '../../money/issue.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import {
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  recordMetaSchema,
  versionSchema,
} from '../fields.ts';

/** A view's company; without one it covers all that the user may see. */
export const viewScope = z.object({ companyId: idSchema.optional() });

/** A stored record as the user last saw it. */
export const ownedRecord = z.object({ companyId: idSchema, id: idSchema, version: versionSchema });

export const storedRecord = recordMetaSchema.extend({
  id: z.string(),
  companyId: z.string(),
  note: nullableText,
});

export const noteField = optionalText(1000);

/** The day on which the money moved, when the new status says that it has; today unless another is given. */
export const settledOnField = optionalDate;

export const cashRead = { permission: 'read', module: 'nakit' } as const;
export const cashWrite = { module: 'nakit', audit: true } as const;

/** A write whose month only the stored record tells. */
export const cashWriteOnRecord = {
  ...cashWrite,
  periodExempt: 'Kaydın kendi tarihinin ayı işlem sırasında denetlenir.',
} as const;

export const currencyFigures = z.array(z.object({ currency: z.string(), figure: figureDtoSchema }));

export const cashIssueSchema = z.object({
  code: z.string(),
  title: z.string(),
  severity: z.enum(ISSUE_SEVERITIES),
  message: z.string(),
  subjectId: nullableText,
  companyId: nullableText,
  bankId: nullableText,
  bankName: nullableText,
  sourceTable: nullableText,
  sourceId: nullableText,
  sourceLabel: nullableText,
});
export type CashIssue = z.output<typeof cashIssueSchema>;

export const dueMonth = ({ companyId, dueDate }: { companyId: string; dueDate: string }) => ({
  companyId,
  date: dueDate,
});
