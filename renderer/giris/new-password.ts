import { PASSWORD_MIN_LENGTH } from '#shared/access/sign-in.ts';

export const NEW_PASSWORD_HINT = `En az ${PASSWORD_MIN_LENGTH} karakter; harf, rakam ve işaret karışımı önerilir.`;

/** The rule of a field in which a user chooses a password. */
export const newPasswordRule = {
  required: 'Yeni parolayı yazın.',
  minLength: {
    value: PASSWORD_MIN_LENGTH,
    message: `Parola en az ${PASSWORD_MIN_LENGTH} karakter olmalıdır.`,
  },
};
