/*
 * Declares the contracts for banks and for the accounts held with them. Banks are shared by all
 * companies, so their procedures are written out one by one around a common write block, while
 * accounts belong to a company and get theirs from recordContracts. Two small reads add the
 * records linked to an account and the users who can be chosen. The list at the end gathers both
 * kinds.
 */
import { z } from 'zod';
import { ACCOUNT_TYPES, CLOSABLE_STATUSES } from '../../banka/kayit/vocabulary.ts';
import { defineProcedure } from '../define.ts';
import {
  currencySchema,
  idSchema,
  nullableText,
  optionalEmail,
  optionalText,
  reasonSchema,
} from '../fields.ts';
import {
  chosenBank,
  editedRecord,
  noteField,
  READ,
  recordContracts,
  recordSchema,
  requiredText,
  WRITE,
} from './record.ts';

/**
 * companyId is taken out of the common record shape because a bank belongs to no single company.
 */
const bankSchema = recordSchema(CLOSABLE_STATUSES, {
  name: z.string(),
  shortName: z.string(),
  branch: nullableText,
  contactName: nullableText,
  contactPhone: nullableText,
  contactEmail: nullableText,
}).omit({ companyId: true });
export type Bank = z.output<typeof bankSchema>;

/**
 * The email is first handled by optionalEmail and then piped into the length check, which has to
 * accept null, or an empty email would be refused.
 */
const bankFields = z.object({
  name: requiredText(120, 'Banka unvanını yazın.'),
  shortName: requiredText(40, 'Bankanın kısa adını yazın.'),
  branch: optionalText(120),
  contactName: optionalText(120),
  contactPhone: optionalText(20),
  contactEmail: optionalEmail.pipe(z.string().max(120, 'En fazla 120 karakter yazılabilir.').nullable()),
  note: noteField,
});

/**
 * Spread last in the calls below, so a key set here or in WRITE wins over the same key written
 * above it. The permission differs from call to call and is therefore given there.
 */
const write = {
  ...WRITE,
  output: bankSchema,
  periodExempt: 'Banka tanımı tüm şirketler için ortaktır; bir aya bağlı değildir.',
} as const;

export const banksList = defineProcedure({
  name: 'banks.list',
  description: 'Tüm şirketlerin ortak banka kayıtlarını listeler; arşivdekiler istenirse gelir.',
  input: z.object({ includeArchived: z.boolean().default(false) }),
  output: z.array(bankSchema),
  // The forms of other modules choose among the banks too.
  permission: 'read',
});

export const banksCreate = defineProcedure({
  name: 'banks.create',
  description: 'Banka ekler. Yalnız sahip veya yönetici ekleyebilir.',
  input: bankFields,
  permission: 'create',
  ...write,
});

/**
 * editedRecord adds what identifies the row being edited; the remaining fields are the same as for
 * a new bank, so an edit sends the whole form and not just the changes.
 */
export const banksUpdate = defineProcedure({
  name: 'banks.update',
  description: 'Bankanın bilgilerini düzeltir. Yalnız sahip veya yönetici düzeltebilir.',
  input: bankFields.extend(editedRecord),
  permission: 'edit',
  ...write,
});

export const banksSetStatus = defineProcedure({
  name: 'banks.setStatus',
  description:
    'Bankayı kapatır, arşive alır ya da yeniden etkinleştirir. Yalnız sahip veya yönetici yapabilir.',
  input: z.object({ ...editedRecord, status: z.enum(CLOSABLE_STATUSES), reason: reasonSchema }),
  permission: 'edit',
  ...write,
});

/**
 * currency and accountType are plain text when read but checked when written, so a stored row
 * still parses if its value later leaves the list of choices.
 */
const accountSchema = recordSchema(CLOSABLE_STATUSES, {
  bankId: z.string(),
  label: z.string(),
  ibanLast4: nullableText,
  currency: z.string(),
  accountType: z.string(),
  ledgerCode: nullableText,
});
export type BankAccount = z.output<typeof accountSchema>;

const IBAN_END = 'IBAN’ın yalnız son dört hanesini yazın.';

/**
 * ledgerCode can be read but isn't among the fields, so the form doesn't supply it. ibanLast4 is
 * either none or exactly four digits: "0412" passes, "412" and "04A2" fail. The length limit and
 * the pattern share one message, so the user sees the same advice whichever check fails.
 */
export const bankAccountContracts = recordContracts('bankAccounts', {
  noun: 'banka hesabını',
  fields: {
    bankId: chosenBank,
    label: requiredText(80, 'Hesap adını yazın.'),
    ibanLast4: optionalText(4, IBAN_END).refine((end) => end === null || /^\d{4}$/.test(end), IBAN_END),
    currency: currencySchema,
    accountType: z.enum(ACCOUNT_TYPES).default('vadesiz'),
  },
  status: accountSchema.shape.status,
  stored: accountSchema,
  listed: accountSchema,
});

export const bankAccountLinks = defineProcedure({
  name: 'bankAccounts.links',
  description: 'Bir banka hesabına bağlı etkin ekstre ve bakiye kayıtlarını sayar.',
  input: z.object({ companyId: idSchema, id: idSchema }),
  output: z.object({ ekstre: z.int(), bakiye: z.int() }),
  ...READ,
});

/**
 * Only the id and the display name go out, which is enough for a picker and exposes no other user
 * data. The input is an empty object, not a missing one.
 */
export const bankUsersList = defineProcedure({
  name: 'bankUsers.list',
  description: 'Banka kayıtlarına sorumlu olarak seçilebilen etkin kullanıcıları listeler.',
  input: z.object({}),
  output: z.array(z.object({ id: z.string(), displayName: z.string() })),
  ...READ,
});

export const bankContracts = [
  banksList,
  banksCreate,
  banksUpdate,
  banksSetStatus,
  ...bankAccountContracts.all,
  bankAccountLinks,
  bankUsersList,
] as const;
