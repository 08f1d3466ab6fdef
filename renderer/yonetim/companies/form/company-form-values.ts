/*
 * Holds the names, labels and start values of the company form and turns them to and from a
 * company. defaultsOf makes text of a company, with null as an empty text; cardOf goes the other
 * way, so a sortOrder of "10" becomes 10 and an empty date becomes null. The types are derived
 * from the labels, which makes COMPANY_FIELD_LABELS the one place that says which fields exist.
 */
import type { Company } from '#shared/contracts/sirket/companies.ts';
import { type BookType, initialBookType } from '#shared/sirket/companies/book-types.ts';
import {
  type CompanyType,
  type GroupRole,
  NEW_COMPANY,
  type SectorScale,
} from '#shared/sirket/companies/company-types.ts';
import { COMPANY_SOURCE_FIELD_LABELS } from '#shared/sirket/companies/source-fields.ts';

/**
 * Name and tax number are taken out so that they can stand near the top of the labels; the rest
 * follow at the end.
 */
const { name, taxNo, ...CONTACT_LABELS } = COMPANY_SOURCE_FIELD_LABELS;

/**
 * contactDefaults must return every one of these keys, so a label added to the shared source
 * fields won't compile until it has a start value there.
 */
type ContactField = keyof typeof CONTACT_LABELS;

/** The fields of the form in the order in which a conflict lists them. */
export const COMPANY_FIELD_LABELS = {
  code: 'Kısa kod',
  name,
  companyType: 'Şirket türü',
  bookType: 'Defter türü',
  bookTypeReason: 'Defter türü değişikliğinin gerekçesi',
  bookTypeSince: 'Yeni defter türünün ilk günü',
  companyTypeSince: 'Yeni şirket türünün ilk günü',
  taxNo,
  naceCode: 'NACE kodu',
  groupRole: 'Gruptaki rolü',
  sectorScale: 'Sektör kıyası ölçeği',
  defaultCurrency: 'Para birimi',
  sortOrder: 'Listedeki sırası',
  brandColor: 'Renk',
  note: 'Not',
  ...CONTACT_LABELS,
} as const;

/**
 * Object.keys gives plain strings; this guard narrows them to field names without a cast.
 */
const isField = (name: string): name is keyof typeof COMPANY_FIELD_LABELS => name in COMPANY_FIELD_LABELS;
export const COMPANY_FIELDS = Object.keys(COMPANY_FIELD_LABELS).filter(isField);

/** Everything as the user types it; an empty text is none. */
export type CompanyFormValues = Record<keyof typeof COMPANY_FIELD_LABELS, string> & {
  /**
   * These four narrow the text of the record to known codes. The empty text is allowed only where
   * a choice may still be open.
   */
  companyType: CompanyType;
  bookType: BookType | '';
  groupRole: GroupRole;
  sectorScale: SectorScale | '';
};

const contactDefaults = (company: Company | null): Record<ContactField, string> => ({
  taxOffice: company?.taxOffice ?? '',
  address: company?.address ?? '',
  district: company?.district ?? '',
  city: company?.city ?? '',
  postalCode: company?.postalCode ?? '',
  phone: company?.phone ?? '',
  email: company?.email ?? '',
  website: company?.website ?? '',
  contactPerson: company?.contactPerson ?? '',
  tradeRegistryNo: company?.tradeRegistryNo ?? '',
  mersisNo: company?.mersisNo ?? '',
});

export function defaultsOf(company: Company | null): CompanyFormValues {
  // A new company takes these four from NEW_COMPANY, and its book type then follows from that
  // company type.
  const { companyType, groupRole, defaultCurrency, sortOrder } = company ?? NEW_COMPANY;
  return {
    ...contactDefaults(company),
    code: company?.code ?? '',
    name: company?.name ?? '',
    taxNo: company?.taxNo ?? '',
    naceCode: company?.naceCode ?? '',
    sectorScale: company?.sectorScale ?? '',
    companyType,
    groupRole,
    defaultCurrency,
    sortOrder: String(sortOrder),
    brandColor: company?.brandColor ?? '',
    note: company?.note ?? '',
    bookType: company?.bookType ?? initialBookType(companyType),
    bookTypeReason: '',
    bookTypeSince: '',
    companyTypeSince: '',
  };
}

/** What the operations take; they check every field again and name the one at fault. */
export const cardOf = (values: CompanyFormValues) => ({
  ...values,
  sectorScale: values.sectorScale || null,
  bookType: values.bookType || undefined,
  bookTypeSince: values.bookTypeSince || null,
  companyTypeSince: values.companyTypeSince || null,
  sortOrder: Number(values.sortOrder),
});
