/**
 * Whose approvals of a password reset the program believes: nobody's, unless its maker names the key when he builds it.
 * The build writes the value in place of the variable, so that no user of the finished program can name another.
 */
export const RESET_SERVICE_KEY = process.env.ZEVRA_SIFIRLAMA_ANAHTARI ?? '';
