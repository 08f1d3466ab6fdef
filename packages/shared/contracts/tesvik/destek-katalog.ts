/*
 * Validates one catalogue entry of a support programme as it is added or updated. Six object
 * shapes, told apart by their literal `target`, meet in the discriminated union that
 * destekKatalogEkKaydet takes as its input. Five of them hang on a programme version through
 * `versionId`, the sixth on a call through `callId`. The answer carries no entry, just ok and the
 * id.
 */
import { z } from 'zod';
import {
  CRITERION_KINDS,
  DOC_PHASES,
  DOC_REQUIREMENTS,
  TKD_DEADLINE_KINDS,
} from '../../tesvik/destek/catalogue.ts';
import { nullableMinor, optionalRate, rateSchema } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import { currencySchema, idSchema, optionalDate, optionalText, orNone, requiredDate } from '../fields.ts';
import { CATALOG_EXEMPT, updateFields, verificationInput } from './records.ts';

/** The programme version to which an entry belongs. */
const katalogEkTemel = { ...updateFields, versionId: idSchema };

/**
 * Trimming comes before the length check, so blanks don't count: " a " becomes "a", one character,
 * and is refused.
 */
const code = z.string().trim().min(2).max(60);
const label = z.string().trim().min(3).max(300);
/**
 * Zero is a value of its own and not the same as none. months(600) takes whole numbers from 0 to
 * 600 and refuses 601 and 1.5.
 */
const months = (most: number) => orNone(z.int().min(0).max(most));

/** Which of a company's earlier projects count when its rate is chosen. */
const tierRule = z.object({
  target: z.literal('kademe'),
  ...katalogEkTemel,
  appliesFrom: optionalDate,
  countFromDate: optionalDate,
  excludedProgramCodes: optionalText(500),
  supplierOnlyProgramCodes: optionalText(500),
  sourceRef: optionalText(300),
  documentVersion: optionalText(200),
  accessedOn: optionalDate,
  verification: verificationInput,
});

const tierRow = z.object({
  target: z.literal('kademe-satiri'),
  ...katalogEkTemel,
  tierNo: z.int().min(1).max(20),
  fromCount: z.int().min(1),
  /** Open-ended without it. */
  toCount: orNone(z.int().min(1)),
  rateText: rateSchema,
  capMinor: nullableMinor,
});

/**
 * A missing `requirement` becomes 'zorunlu'. The default fills in undefined alone; null still
 * fails the enum.
 */
const documentRequirement = z.object({
  target: z.literal('belge'),
  ...katalogEkTemel,
  phase: z.enum(DOC_PHASES),
  code,
  label,
  requirement: z.enum(DOC_REQUIREMENTS).default('zorunlu'),
  conditionText: optionalText(600),
  templateVersion: optionalText(200),
  officialUrl: optionalText(500),
  sourceRef: optionalText(300),
  accessedOn: optionalDate,
});

const criterion = z.object({
  target: z.literal('olcut'),
  ...katalogEkTemel,
  code,
  kind: z.enum(CRITERION_KINDS),
  label,
  paramText: optionalText(200),
  /** What, when true of an applicant, frees it from the criterion. */
  exceptionFact: optionalText(60),
  exceptionText: optionalText(500),
  sourceRef: optionalText(300),
  verification: verificationInput,
});

const supportTerm = z.object({
  target: z.literal('kosul'),
  ...katalogEkTemel,
  element: z.string().trim().min(3).max(200),
  supportKind: z.string().trim().min(3).max(40),
  rateText: optionalRate,
  multiplierText: optionalText(20),
  capMinor: nullableMinor,
  capCurrency: orNone(currencySchema),
  lowerLimitMinor: nullableMinor,
  termMonths: months(600),
  durationMonths: months(1200),
  scoreText: optionalText(300),
  noteText: optionalText(600),
  sourceRef: optionalText(300),
  verification: verificationInput,
});

/**
 * Spreads updateFields and not katalogEkTemel, because a deadline belongs to a call: with the
 * latter, a version id would be asked for as well.
 */
const callDeadline = z.object({
  target: z.literal('son-tarih'),
  ...updateFields,
  callId: idSchema,
  kind: z.enum(TKD_DEADLINE_KINDS),
  dueOn: requiredDate('Tarih GG.AA.YYYY biçiminde seçilmelidir.'),
  label: optionalText(200),
  sourceRef: optionalText(300),
});

/**
 * `target` picks the one shape to check, so errors speak of that shape alone. `auditFields` names
 * fields from across the shapes: a tier row has `tierNo` but no `callId`, a deadline the reverse.
 */
export const destekKatalogEkKaydet = defineProcedure({
  name: 'destekKatalog.ekKaydet',
  description:
    'Program sürümünün kademe kuralını, kademe satırını, belge şartını, başvuru ölçütünü ya da destek koşulunu; veya bir çağrının son tarihini ekler ya da günceller. Doğrulanmamış kayıt hesapta kullanılmaz.',
  input: z.discriminatedUnion('target', [
    tierRule,
    tierRow,
    documentRequirement,
    criterion,
    supportTerm,
    callDeadline,
  ]),
  output: z.object({ ok: z.literal(true), id: z.string() }),
  permission: 'approveParameter',
  module: 'tesvik',
  audit: true,
  periodExempt: CATALOG_EXEMPT,
  auditFields: ['target', 'id', 'versionId', 'callId', 'kind', 'tierNo'],
});
