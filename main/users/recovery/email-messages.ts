/*
 * Puts the outcomes of the online password reset into Turkish sentences for the user. Requesting a
 * code and verifying it each have a function for their failures, and both pass general server
 * trouble to `troubleMessage`. Where trying again wouldn't help, the text ends with the other ways
 * to recover the account.
 */
import type { RequestOutcome, ServerTrouble, VerifyOutcome } from './reset-server.ts';

const OTHER_WAYS = 'Kurtarma anahtarınızı kullanın veya yöneticinizden geçici parola isteyin.';
export const EMAIL_DISABLED = `E-posta ile parola sıfırlama yöneticiniz tarafından kapatılmış. ${OTHER_WAYS}`;
export const OFFLINE = `Programın ağ erişimi kapalı olduğu için e-posta ile parola sıfırlanamıyor. ${OTHER_WAYS}`;
const UNREACHABLE =
  'Zevra parola sıfırlama hizmetine ulaşılamadı. İnternet bağlantınızı denetleyip yeniden deneyin.';
export const EMAIL_MISMATCH = 'Kullanıcı adı ile kayıtlı kurtarma e-postası eşleşmiyor.';
export const CODE_INVALID = 'Doğrulama kodu geçerli değil. Yeni kod isteyin.';
const TOO_MANY_REQUESTS = 'Kısa sürede çok sayıda kod istendi.';

export function codeSentMessage(maskedEmail: string, expiresInSec: number): string {
  // 600 seconds read as 10 minutes; anything under half a minute would round to 0, so at least 1
  // is shown.
  const minutes = Math.max(1, Math.round(expiresInSec / 60));
  return `Doğrulama kodu ${maskedEmail} adresine gönderildi. Kod ${minutes} dakika geçerlidir; e-postayı göremiyorsanız istenmeyen (spam) klasörüne bakın.`;
}

function troubleMessage(trouble: ServerTrouble): string {
  // Network access switched off in the program is told apart from a failed connection, as checking
  // the internet connection wouldn't help there.
  if (trouble.kind === 'ulasilamadi') return trouble.networkDisabled ? OFFLINE : UNREACHABLE;
  return `Zevra parola sıfırlama hizmeti beklenmeyen bir yanıt verdi (HTTP ${trouble.status}). Bir süre sonra yeniden deneyin.`;
}

export function requestFailureMessage(outcome: Exclude<RequestOutcome, { kind: 'gonderildi' }>): string {
  switch (outcome.kind) {
    case 'oran': {
      const { retryAfterSec } = outcome;
      // Rounds up so that nobody is sent back too early: 61 seconds become 2 minutes. A missing or
      // zero wait gives the vague wording.
      const when = retryAfterSec ? `Yaklaşık ${Math.ceil(retryAfterSec / 60)} dakika` : 'Bir süre';
      return `${TOO_MANY_REQUESTS} ${when} sonra yeniden deneyin.`;
    }
    case 'posta_ayarsiz':
      return `Zevra parola sıfırlama hizmetinde e-posta gönderimi henüz ayarlanmamış. ${OTHER_WAYS}`;
    // The kinds left here must fit `ServerTrouble`, so the type check flags a new outcome that
    // lacks its own case.
    default:
      return troubleMessage(outcome);
  }
}

/**
 * A wrong code is excluded because its text depends on the remaining tries; `wrongCodeMessage`
 * handles it.
 */
export function verifyFailureMessage(
  outcome: Exclude<VerifyOutcome, { kind: 'onay' | 'kod_yanlis' }>,
): string {
  switch (outcome.kind) {
    case 'suresi_doldu':
      return 'Kodun süresi doldu veya deneme hakkı bitti. Yeni kod isteyin.';
    case 'sunucu_anahtari_yok':
      return `Zevra parola sıfırlama hizmeti şu anda sıfırlama onayı veremiyor. ${OTHER_WAYS}`;
    default:
      return troubleMessage(outcome);
  }
}

export function wrongCodeMessage(remaining: number | null): string {
  const wrong = 'E-postadaki doğrulama kodu hatalı';
  // Null means the number of tries is unknown, which must not read like 0, where a new code is
  // needed.
  if (remaining === null) return `${wrong}. Kodu yeniden yazın.`;
  if (remaining > 0) return `${wrong}. Bu kod için kalan deneme hakkı: ${remaining}.`;
  return `${wrong} ve bu kod için deneme hakkı bitti. Yeni kod isteyin.`;
}
