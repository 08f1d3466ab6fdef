import { bilinenHataIletisi, hataKodu } from './system-errors.ts';
import { ZvError } from './zv-error.ts';

/** One line for the log: "Error [ENOENT]: no such file". */
export function teknikAyrinti(failure: unknown): string {
  if (failure instanceof Error) {
    const code = hataKodu(failure);
    return `${failure.name}${code ? ` [${code}]` : ''}: ${failure.message}`;
  }
  if (typeof failure === 'string') return failure;
  try {
    return JSON.stringify(failure) ?? String(failure);
  } catch {
    return String(failure);
  }
}

/** An error type whose message is itself a finished Turkish sentence says so with this field. */
export const isForUser = (failure: unknown): failure is Error =>
  failure instanceof ZvError ||
  (failure instanceof Error && 'kullaniciyaGosterilir' in failure && failure.kullaniciyaGosterilir === true);

interface UserMessageOptions {
  /** Writes the technical detail to the log. */
  gunluk?: ((line: string) => void) | undefined;
  /** What was being done. */
  baglam?: string | undefined;
}

/** The sentence to show for a failure; what the user can't use goes to the log. */
export function kullaniciIletisi(
  failure: unknown,
  fallback: string,
  { gunluk, baglam }: UserMessageOptions = {},
): string {
  if (isForUser(failure)) return failure.message;
  try {
    gunluk?.(`${baglam ? `${baglam}: ` : ''}${teknikAyrinti(failure)}`);
  } catch {
    // The user still needs his sentence.
  }
  return bilinenHataIletisi(failure) ?? fallback;
}
