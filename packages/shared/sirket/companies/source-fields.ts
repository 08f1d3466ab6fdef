/** The fields of a company card that an accounting program's firm card can fill. */
export const COMPANY_SOURCE_FIELDS = [
  'name',
  'taxNo',
  'taxOffice',
  'address',
  'district',
  'city',
  'postalCode',
  'phone',
  'email',
  'website',
  'contactPerson',
  'tradeRegistryNo',
  'mersisNo',
] as const;
/**
 * The union follows the list above, so a field added there is at once part of the type.
 */
export type CompanySourceField = (typeof COMPANY_SOURCE_FIELDS)[number];

/**
 * `satisfies` makes the compiler refuse a missing label or one for an unknown field, while `as
 * const` keeps the literal texts as types.
 */
export const COMPANY_SOURCE_FIELD_LABELS = {
  name: 'Unvan',
  taxNo: 'Vergi veya T.C. kimlik no',
  taxOffice: 'Vergi dairesi',
  address: 'Adres',
  district: 'İlçe',
  city: 'İl',
  postalCode: 'Posta kodu',
  phone: 'Telefon',
  email: 'E-posta',
  website: 'Web sitesi',
  contactPerson: 'İlgili kişi',
  tradeRegistryNo: 'Ticaret sicil no',
  mersisNo: 'MERSİS no',
} as const satisfies Readonly<Record<CompanySourceField, string>>;
