// Talks with banks, and the dates by which something has to be renewed.
import { z } from 'zod';
import {
  CLOSABLE_STATUSES,
  PROCESS_NOTE_KINDS,
  PROCESS_OUTCOMES,
  RENEWAL_STATUSES,
} from '../../banka/kayit/vocabulary.ts';
import { nullableMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  requiredDate,
} from '../fields.ts';
import {
  chosenBank,
  FOLLOW_UP_WRITE,
  READ,
  recordContracts,
  recordSchema,
  requiredText,
  storedMinor,
} from './record.ts';

/**
 * The outcome is any text here but a fixed choice in the input below, so a stored value outside
 * PROCESS_OUTCOMES can still be read.
 */
const processSchema = recordSchema(CLOSABLE_STATUSES, {
  bankId: z.string(),
  subject: z.string(),
  stage: nullableText,
  ownerUserId: nullableText,
  requestedLimitMinor: storedMinor,
  currency: nullableText,
  nextAction: nullableText,
  nextActionDate: nullableText,
  outcome: z.string(),
  outcomeDate: nullableText,
  outcomeReason: nullableText,
});
/**
 * Adds what a list shows but the record itself doesn't hold. ownerName may be null, as a process
 * need not have an owner.
 */
const listedProcessSchema = processSchema.extend({ ownerName: nullableText, noteCount: z.int() });
export type BankProcess = z.output<typeof listedProcessSchema>;

/**
 * A bank and a subject are required. The currency becomes TRY and the outcome "bekliyor" when they
 * are left out, so a new process needs neither. ownerName and noteCount are not among the fields,
 * as they can't be entered.
 */
export const processContracts = recordContracts('bankProcesses', {
  noun: 'banka sürecini',
  fields: {
    bankId: chosenBank,
    subject: requiredText(200, 'Sürecin konusunu yazın.'),
    stage: optionalText(80),
    ownerUserId: optionalText(64),
    requestedLimitMinor: nullableMinor,
    currency: currencySchema.default('TRY'),
    nextAction: optionalText(300),
    nextActionDate: optionalDate,
    outcome: z.enum(PROCESS_OUTCOMES).default('bekliyor'),
    outcomeDate: optionalDate,
    outcomeReason: optionalText(500),
  },
  status: processSchema.shape.status,
  stored: processSchema,
  listed: listedProcessSchema,
});

/**
 * The time and the writer's name are in the answer but not in the input for adding a note, so a
 * caller can't choose them or date a note back.
 */
const noteSchema = z.object({
  id: z.string(),
  at: z.string(),
  kind: z.enum(PROCESS_NOTE_KINDS),
  text: z.string(),
  status: z.string(),
  byName: nullableText,
});

export const processNotes = defineProcedure({
  name: 'bankProcesses.notes',
  description: 'Bir banka sürecinin notlarını en yenisi başta olmak üzere listeler.',
  input: z.object({ processId: idSchema }),
  output: z.array(noteSchema),
  ...READ,
});

/**
 * Returns the new note in the same shape as the list above, so it can be put at the top without
 * reading the list again.
 */
export const processAddNote = defineProcedure({
  name: 'bankProcesses.addNote',
  description: 'Banka sürecine o anın tarihiyle bir not ekler.',
  input: z.object({
    processId: idSchema,
    kind: z.enum(PROCESS_NOTE_KINDS),
    text: requiredText(2000, 'Notun metnini yazın.'),
  }),
  output: noteSchema,
  permission: 'create',
  ...FOLLOW_UP_WRITE,
});

/**
 * sourceTable and sourceId are read here but are not among the input fields, so a form can't set
 * where a renewal came from.
 */
const renewalSchema = recordSchema(RENEWAL_STATUSES, {
  title: z.string(),
  bankId: nullableText,
  ownerUserId: nullableText,
  renewalDate: z.string(),
  processId: nullableText,
  sourceTable: nullableText,
  sourceId: nullableText,
});
const listedRenewalSchema = renewalSchema.extend({ ownerName: nullableText });
export type Renewal = z.output<typeof listedRenewalSchema>;

/**
 * Only the title and the date must be given. The bank uses orNone here instead of chosenBank,
 * because a renewal need not concern a bank; the same goes for the process it belongs to.
 */
export const renewalContracts = recordContracts('renewals', {
  noun: 'yenileme kaydını',
  fields: {
    title: requiredText(200, 'Yenilemenin başlığını yazın.'),
    bankId: orNone(idSchema),
    ownerUserId: optionalText(64),
    renewalDate: requiredDate('Yenileme tarihini seçin.'),
    processId: orNone(idSchema),
  },
  status: renewalSchema.shape.status,
  stored: renewalSchema,
  listed: listedRenewalSchema,
});
