/*
 * Describes the cheques a company has received or written, from entry to settlement. Create and
 * update share their fields and take the month from the due date, while a change of status carries
 * no due date and leaves the month to the stored record. The list answers with single cheques, and
 * the summary with counts and currency totals for each direction.
 */
import { z } from 'zod';
import { CHEQUE_DIRECTIONS, CHEQUE_STATUSES } from '../../nakit/records/cheques.ts';
import { positiveMinor } from '../amounts.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalDate,
  optionalText,
  orNone,
  reasonSchema,
  requiredDate,
} from '../fields.ts';
import {
  cashRead,
  cashWrite,
  cashWriteOnRecord,
  currencyFigures,
  dueMonth,
  noteField,
  ownedRecord,
  settledOnField,
  storedRecord,
  viewScope,
} from './common.ts';

/**
 * dueDate and daysLeft need not agree to the day: daysLeft runs to the day on which banks cash the
 * cheque, which can differ from the date written on it.
 */
export const chequeSchema = storedRecord.extend({
  direction: z.enum(CHEQUE_DIRECTIONS),
  chequeNo: z.string(),
  bankName: z.string(),
  counterparty: nullableText,
  issueDate: nullableText,
  dueDate: z.string(),
  amountMinor: z.int(),
  currency: z.string(),
  status: z.enum(CHEQUE_STATUSES),
  settledOn: nullableText,
  /** To the day on which banks cash it; below zero once that has passed. */
  daysLeft: z.int(),
});
export type Cheque = z.output<typeof chequeSchema>;

/**
 * openOnly and status are separate filters and the schema lets both be sent. openOnly spares the
 * caller from knowing which statuses count as open.
 */
export const chequesList = defineProcedure({
  name: 'cheques.list',
  description: 'Çekleri vade sırasıyla verir.',
  input: viewScope.extend({
    direction: z.enum(CHEQUE_DIRECTIONS).optional(),
    status: z.enum(CHEQUE_STATUSES).optional(),
    /** Those still to be cashed, whatever their status is called. */
    openOnly: z.boolean().optional(),
  }),
  output: z.array(chequeSchema),
  ...cashRead,
});

/**
 * Totals are kept per currency inside each direction, so received and written cheques are never
 * netted against each other in this shape.
 */
export const chequesSummary = defineProcedure({
  name: 'cheques.summary',
  description: 'Portföydeki alınan ve yazılan çeklerin sayısını ve para birimi toplamlarını verir.',
  input: viewScope,
  output: z.array(
    z.object({ direction: z.enum(CHEQUE_DIRECTIONS), count: z.int(), byCurrency: currencyFigures }),
  ),
  ...cashRead,
});

/**
 * Number and bank are trimmed before their lengths are checked: ' 123 ' becomes '123', and spaces
 * alone fail as empty. This also matters for the duplicate rule, where stray spaces would make one
 * cheque look like two.
 */
const chequeFields = z.object({
  companyId: idSchema,
  direction: z.enum(CHEQUE_DIRECTIONS),
  chequeNo: z.string().trim().min(1, 'Çek numarasını yazın.').max(40),
  bankName: z.string().trim().min(1, 'Çekin bankasını yazın.').max(120),
  counterparty: optionalText(200),
  issueDate: optionalDate,
  dueDate: requiredDate('Çekin vadesini seçin.'),
  amountMinor: positiveMinor('Çek tutarı sıfırdan büyük olmalıdır.'),
  currency: currencySchema,
  note: noteField,
});

export const chequesCreate = defineProcedure({
  name: 'cheques.create',
  description: 'Portföye çek ekler. Aynı yön, banka ve numarayla ikinci çek girilmez.',
  input: chequeFields,
  output: chequeSchema,
  permission: 'create',
  ...cashWrite,
  period: dueMonth,
});

/**
 * direction is still required, because the fields are shared with create, although a correction
 * does not change it.
 */
export const chequesUpdate = defineProcedure({
  name: 'cheques.update',
  description: 'Portföydeki çeki düzeltir. Çekin yönü değişmez.',
  input: chequeFields.extend(ownedRecord.shape),
  output: chequeSchema,
  permission: 'edit',
  ...cashWrite,
  period: dueMonth,
});

/**
 * The same call settles a cheque, returns it to the portfolio or archives it, so settledOn and
 * reason may stay empty.
 */
export const chequesSetStatus = defineProcedure({
  name: 'cheques.setStatus',
  description: 'Çeki sonuçlandırır, portföye döndürür ya da arşive alır.',
  input: ownedRecord.extend({
    status: z.enum(CHEQUE_STATUSES),
    settledOn: settledOnField,
    reason: orNone(reasonSchema),
  }),
  output: chequeSchema,
  permission: 'edit',
  ...cashWriteOnRecord,
});

export const chequeContracts = [
  chequesList,
  chequesSummary,
  chequesCreate,
  chequesUpdate,
  chequesSetStatus,
] as const;
