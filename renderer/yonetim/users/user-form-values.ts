/*
 * Holds the user form's values, their labels and the two conversions around them. defaultsOf turns
 * a user, or null, into inputs, and profileOf turns the inputs back into the part of the record
 * that creating and updating share. An absent e-mail or phone is '' in the form and null in the
 * request.
 */
import type { Role } from '#shared/access/roles.ts';
import type { UserSummary } from '#shared/contracts/users/users.ts';

export const USER_FIELD_LABELS = {
  username: 'Kullanıcı adı',
  displayName: 'Ad soyad',
  email: 'E-posta',
  phone: 'Telefon',
  role: 'Rol',
  allCompanies: 'Tüm şirketler',
  companyIds: 'Şirketler',
  password: 'Geçici parola',
  passwordConfirm: 'Geçici parola tekrarı',
} as const;

/** What a version conflict compares. */
export const CONFLICT_LABELS = {
  displayName: USER_FIELD_LABELS.displayName,
  email: USER_FIELD_LABELS.email,
  phone: USER_FIELD_LABELS.phone,
  role: USER_FIELD_LABELS.role,
  allCompanies: USER_FIELD_LABELS.allCompanies,
  companyIds: USER_FIELD_LABELS.companyIds,
};

/**
 * The satisfies clause rejects a name that has no label, but not one left out, so a new field must
 * be added here by hand.
 */
export const FIELDS = [
  'username',
  'displayName',
  'email',
  'phone',
  'role',
  'allCompanies',
  'companyIds',
  'password',
  'passwordConfirm',
] as const satisfies readonly (keyof typeof USER_FIELD_LABELS)[];

export interface UserFormValues {
  username: string;
  displayName: string;
  email: string;
  phone: string;
  role: Role;
  allCompanies: boolean;
  companyIds: string[];
  password: string;
  passwordConfirm: string;
}

/**
 * With null it gives a new user the role 'personel' and no companies. The passwords start empty
 * for an existing user too, as they are not part of his record.
 */
export const defaultsOf = (user: UserSummary | null): UserFormValues => ({
  username: user?.username ?? '',
  displayName: user?.displayName ?? '',
  email: user?.email ?? '',
  phone: user?.phone ?? '',
  role: user?.role ?? 'personel',
  allCompanies: user?.allCompanies ?? false,
  companyIds: user?.companyIds ?? [],
  password: '',
  passwordConfirm: '',
});

/** What both operations take. An owner sees every company, and who sees all has no list. */
export function profileOf({
  displayName,
  email,
  phone,
  role,
  ...values
}: Omit<UserFormValues, 'username' | 'password' | 'passwordConfirm'>) {
  // The role outranks the check box: 'sahip' with allCompanies false and two companies ticked is
  // sent as allCompanies true with an empty list.
  const allCompanies = role === 'sahip' || values.allCompanies;
  return {
    displayName,
    email: email || null,
    phone: phone || null,
    role,
    allCompanies,
    companyIds: allCompanies ? [] : values.companyIds,
  };
}
