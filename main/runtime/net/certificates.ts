import { getCACertificates, setDefaultCACertificates } from 'node:tls';

/** Why a server's certificate wasn't accepted; none for a failure of another kind. */
export function certificateProblem(error: unknown): string | null {
  const cause = error instanceof Error ? error.cause : undefined;
  const code = cause instanceof Error && 'code' in cause && typeof cause.code === 'string' ? cause.code : '';
  return /CERT|SELF_SIGNED|UNABLE_TO_VERIFY|HOSTNAME_MISMATCH|INVALID_(?:CA|PURPOSE)/.test(code)
    ? code
    : null;
}

/** Its issuer is on none of the lists that were asked. */
const hasUnknownIssuer = (error: unknown): boolean =>
  /ISSUER|SELF_SIGNED|UNTRUSTED|UNABLE_TO_VERIFY/.test(certificateProblem(error) ?? '');

let systemAsked = false;

/**
 * The platform's request. Some official sites leave out a certificate of their chain, and offices read their traffic
 * under one of their own: both may be known to the computer. Its list is read only when it is needed, which takes a
 * tenth of a second.
 */
export const trustingFetch: typeof fetch = async (address, options) => {
  const askedBefore = systemAsked;
  try {
    return await fetch(address, options);
  } catch (error) {
    if (askedBefore || !hasUnknownIssuer(error)) throw error;
    // Another request that failed meanwhile may have read the list already.
    if (!systemAsked)
      setDefaultCACertificates([...getCACertificates('default'), ...getCACertificates('system')]);
    systemAsked = true;
    return fetch(address, options);
  }
};
