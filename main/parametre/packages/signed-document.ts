// The envelope that a package file and the feed share: { format, version, package, signature }.
import { z } from 'zod';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseFileJson } from '#shared/wire/file-json.ts';
import { verifyForPurpose } from '../../security/maker-keys.ts';

export interface SignedFormat<Content> {
  format: string;
  version: number;
  /** Keeps a signature of one kind of document from passing for the other. */
  signaturePrefix: string;
  purpose: 'paket' | 'besleme';
  content: z.ZodType<Content>;
  problems: { json: string; form: string; signature: string; content: string };
}

export type Checked<Content> = { ok: true; content: Content } | { ok: false; problem: string };

/** The signature covers the object as the document holds it, fields that no schema knows included. */
export const signingBytes = ({ signaturePrefix }: { signaturePrefix: string }, content: unknown): Buffer =>
  Buffer.from(signaturePrefix + canonicalJson(content));

function isSigned(
  kind: SignedFormat<unknown>,
  content: unknown,
  signature: string,
  injectedKey: string,
): boolean {
  try {
    return verifyForPurpose(kind.purpose, signingBytes(kind, content), Buffer.from(signature, 'base64'), {
      injectedKey,
    });
  } catch {
    return false; // what has no canonical form was never signed
  }
}

/** Nothing of the content is looked at before its signature holds. */
export function readSignedDocument<Content>(
  kind: SignedFormat<Content>,
  text: string,
  publicKeyPem: string,
): Checked<Content> {
  const refused = (problem: string) => ({ ok: false, problem }) as const;
  const json = parseFileJson(text);
  if (json === null) return refused(kind.problems.json);
  const { data: document } = z
    .object({
      format: z.literal(kind.format),
      version: z.literal(kind.version),
      package: z.custom((value) => typeof value === 'object' && value !== null && !Array.isArray(value)),
      signature: z.string(),
    })
    .safeParse(json);
  if (!document) return refused(kind.problems.form);
  if (!isSigned(kind, document.package, document.signature, publicKeyPem))
    return refused(kind.problems.signature);
  const parsed = kind.content.safeParse(document.package);
  if (parsed.success) return { ok: true, content: parsed.data };
  const [issue] = parsed.error.issues;
  const what = issue
    ? `${issue.path.join('.') || 'paket'}: ${issue.message.replace(/\.$/, '')}`
    : 'okunamadı';
  return refused(`${kind.problems.content}${what}.`);
}
