// What the contracts of startups, intellectual property and exports share.
import { z } from 'zod';
import { askedParameterSchema } from '../../../parametre/uses.ts';
import { ARGE_IND_SEVERITIES } from '../../../tesvik/arge/records.ts';
import { optionalText, orNone, versionSchema } from '../../fields.ts';
import { companyInput, idOrNull, supportRecordSchema } from '../records.ts';

export const TESVIK_READ = { permission: 'read', module: 'tesvik' } as const;

export const textsSchema = z.array(z.string());
export const issuesSchema = z.array(
  z.object({ code: z.string(), severity: z.enum(ARGE_IND_SEVERITIES), message: z.string() }),
);
export type IssueDto = z.output<typeof issuesSchema>[number];

export const paramUsesSchema = z.array(askedParameterSchema.extend({ label: z.string() }));
export type ParamUseDto = z.output<typeof paramUsesSchema>[number];

/** What every view says above its records. */
export const girisViewSchema = z.object({
  asOf: z.string(),
  headline: z.string(),
  /** The critical ones first. */
  attention: textsSchema,
  criticalCount: z.int(),
  next: textsSchema,
  params: paramUsesSchema,
});

/** What a record can be tied to; an archived one only stays with the records that name it already. */
export const linkChoiceSchema = z.object({ id: z.string(), name: z.string(), archived: z.boolean() });
export const projectChoicesSchema = z.array(linkChoiceSchema.extend({ companyId: z.string() }));
export type ProjectChoices = z.output<typeof projectChoicesSchema>;

/** The same fields are sent and come back. */
export const recordInput = <Fields extends z.ZodRawShape>(fields: Fields) =>
  z.object({
    ...companyInput,
    id: idOrNull,
    version: orNone(versionSchema),
    ...fields,
    note: optionalText(1000),
  });
export const recordOutput = <Fields extends z.ZodRawShape>(fields: Fields) =>
  supportRecordSchema.extend({ companyId: z.string(), ...fields });

/** A name of at least two letters; the sentence says whose. */
export const nameField = (message: string, least = 2) =>
  z.string(message).trim().min(least, message).max(160, 'En fazla 160 karakter yazılabilir.');

const YEAR = 'Yılı dört haneli yazın (örn. 2025).';
export const fourDigitYear = z.int(YEAR).min(1900, YEAR).max(2199, YEAR);
