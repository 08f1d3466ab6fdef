/*
 * Checks a signed approval to reset a password against the request this computer made.
 * `verifyResetApproval` first tests the shape, then `problemOf` tests the signature and compares
 * the fields one by one; the first mismatch decides which problem and message the caller gets. The
 * key, the expected values and the current time all come in through `ApprovalCheck`. Nothing is
 * stored, so this code doesn't know whether an approval was used before.
 */
import { z } from 'zod';
import { PASSWORD_RECOVERY } from '#shared/access/sign-in.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { normalizeInstallationId } from '../../runtime/platform/installation-id.ts';
import { verifyForPurpose } from '../../security/maker-keys.ts';

const resetApproval = z.object({
  v: z.literal(1),
  appId: z.string(),
  requestId: z.string(),
  installationId: z.string(),
  username: z.string(),
  email: z.string(),
  issuedAt: z.iso.datetime(),
  expiresAt: z.iso.datetime(),
});

/** The online reset service's word that a code was right. */
export type ResetApproval = z.infer<typeof resetApproval>;

/**
 * The keys double as the `ApprovalProblem` type, so a new problem can't be added without its
 * message.
 */
const PROBLEMS = {
  bicim: 'Sıfırlama onayı okunamadı; parola değiştirilmedi. Yeni kod isteyin.',
  imza: 'Sıfırlama onayının imzası doğrulanamadı; parola değiştirilmedi. Yeni kod isteyin.',
  uygulama: 'Sıfırlama onayı başka bir program için verilmiş; parola değiştirilmedi. Yeni kod isteyin.',
  istek: 'Sıfırlama onayı başka bir kod isteğine ait; parola değiştirilmedi. Yeni kod isteyin.',
  makine: 'Sıfırlama onayı başka bir bilgisayar için verilmiş; parola değiştirilmedi. Yeni kod isteyin.',
  kullanici: 'Sıfırlama onayı başka bir kullanıcı için verilmiş; parola değiştirilmedi. Yeni kod isteyin.',
  eposta: 'Sıfırlama onayı başka bir e-posta adresine ait; parola değiştirilmedi. Yeni kod isteyin.',
  sure: 'Sıfırlama onayının süresi geçerli değil; parola değiştirilmedi. Bilgisayarın saatini denetleyip yeni kod isteyin.',
} as const;

export type ApprovalProblem = keyof typeof PROBLEMS;

/** Ed25519 over the text's UTF-8 bytes. */
export function signatureValid(text: string, signature: string, publicKeyPem: string): boolean {
  // Decoding base64 skips invalid characters instead of throwing, so the length check is what
  // stops a malformed signature before verification.
  const bytes = Buffer.from(signature, 'base64');
  if (bytes.length !== PASSWORD_RECOVERY.signatureBytes) return false;
  return verifyForPurpose('sifirlama', Buffer.from(text), bytes, { injectedKey: publicKeyPem });
}

export interface ApprovalCheck {
  /** As received: the signature covers every field, also those unknown here. */
  approval: unknown;
  /**
   * Left `unknown` because it comes from outside; anything but a string is reported as "bicim".
   */
  signature: unknown;
  publicKeyPem: string;
  expected: { requestId: string; installationId: string; username: string; email: string };
  now: Date;
}

export function verifyResetApproval(
  check: ApprovalCheck,
): { ok: true; approval: ResetApproval } | { ok: false; problem: ApprovalProblem; message: string } {
  // Parsing drops fields the schema doesn't name. The result serves for comparing, while the
  // signature is checked over the approval as received.
  const parsed = resetApproval.safeParse(check.approval);
  const refused = (problem: ApprovalProblem) => ({ ok: false, problem, message: PROBLEMS[problem] }) as const;
  if (!parsed.success) return refused('bicim');
  const problem = problemOf(parsed.data, check);
  return problem ? refused(problem) : { ok: true, approval: parsed.data };
}

/**
 * Makes " ADA" equal to "ada"; the request id and app id are compared exactly instead.
 */
const sameText = (a: string, b: string) => a.trim().toLowerCase() === b.trim().toLowerCase();

function problemOf(
  approval: ResetApproval,
  { approval: received, signature, publicKeyPem, expected, now }: ApprovalCheck,
): ApprovalProblem | null {
  const installationId = normalizeInstallationId(approval.installationId);
  // Positive when the approval was issued later than this computer's now.
  const issuedAhead = Date.parse(approval.issuedAt) - now.getTime();
  if (typeof signature !== 'string') return 'bicim';
  // Comes before the field comparisons, because until the signature holds the fields are mere
  // claims.
  if (!signatureValid(canonicalJson(received), signature, publicKeyPem)) return 'imza';
  if (approval.appId !== PASSWORD_RECOVERY.appId) return 'uygulama';
  if (approval.requestId !== expected.requestId) return 'istek';
  // An id that normalizes to nothing is refused first; otherwise two unusable ids could count as
  // equal.
  if (!installationId || installationId !== normalizeInstallationId(expected.installationId)) return 'makine';
  if (!sameText(approval.username, expected.username)) return 'kullanici';
  if (!sameText(approval.email, expected.email)) return 'eposta';
  const expired = Date.parse(approval.expiresAt) <= now.getTime();
  // An approval that expires exactly now is already expired. Only the issue time gets leeway for
  // clocks that differ, up to and including `clockSkewMs`.
  return expired || issuedAhead > PASSWORD_RECOVERY.clockSkewMs ? 'sure' : null;
}
