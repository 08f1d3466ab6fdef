/*
 * Draws the SMTP part of the sharing form without any state of its own. Values come from the state
 * the parent holds, and each edit goes back through onChange as a complete new state. What is
 * stored counts only for the password: its hint, the warning that it cannot be read and the box
 * that deletes it.
 */
import { CheckField, SelectField, TextField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import type { ShareSettingsView } from '#shared/contracts/rapor/paylasim.ts';
import { SMTP_SECURITY_MODES, type SmtpSecurity } from '#shared/rapor/sharing/smtp.ts';
import { losesPassword, type SharingState, withSecurity } from './form-state.ts';

const SECURITY_LABELS: Readonly<Record<SmtpSecurity, string>> = {
  ssl: 'SSL/TLS',
  starttls: 'STARTTLS',
  yok: 'Şifreleme yok',
};
const SECURITY_OPTIONS = SMTP_SECURITY_MODES.map((value) => ({ value, label: SECURITY_LABELS[value] }));

/**
 * Serves both as the hint while typing and as the error when the form refuses to save, so the user
 * reads the same text twice.
 */
export const PASSWORD_NEEDED =
  'Sunucu değişti; kayıtlı parola yeni sunucuya gönderilmez. Yeni sunucunun parolasını yazın, parola istemiyorsa kayıtlı parolayı silin.';

/**
 * These names are keys of the state and also the last part of an error's path, so they must match
 * both.
 */
type SmtpText = 'fromName' | 'fromAddress' | 'host' | 'username' | 'password' | 'port';

interface Props {
  state: SharingState;
  stored: ShareSettingsView['smtp'];
  /** By the path of the field. */
  errors: ReadonlyMap<string, string>;
  disabled: boolean;
  /**
   * Expects the whole state, not just the field that changed.
   */
  onChange(state: SharingState): void;
}

/**
 * The first match wins. A missing key store comes first, because no password can be kept then; a
 * changed server comes before the note on the stored password, which would wrongly promise that an
 * empty field changes nothing.
 */
function passwordHint({ state, stored }: Props): string | undefined {
  if (!stored.keychainAvailable) return 'Windows anahtar deposu kullanılamıyor; parola şu anda saklanamaz.';
  if (losesPassword(state, stored)) return PASSWORD_NEEDED;
  return stored.passwordSet ? 'Kayıtlı parola var; boş bırakırsanız değişmez.' : undefined;
}

export function SmtpFields(props: Props) {
  const { state, stored, errors, disabled, onChange } = props;
  // Builds the props a text field shares with the others. For 'host' that is the value state.host,
  // the error under 'smtp.host' and a handler that replaces host alone.
  const text = (name: SmtpText) => ({
    value: state[name],
    error: errors.get(`smtp.${name}`),
    disabled,
    onChange: (typed: string) => onChange({ ...state, [name]: typed }),
  });
  const choose = (value: string) => {
    // The list hands back a plain string. The lookup narrows it to a known mode, and anything else
    // is ignored.
    const security = SMTP_SECURITY_MODES.find((mode) => mode === value);
    if (security) onChange(withSecurity(state, security));
  };
  // The section with security type and port opens when one of them has an error, which would
  // otherwise stay hidden. The box to delete the password appears only if one is stored.
  return (
    <>
      {stored.passwordUnreadable && (
        <Notice tone="warning">
          Kayıtlı SMTP parolası bu bilgisayarda açılamıyor. Parolayı yeniden girip kaydedin.
        </Notice>
      )}
      <div className="grid grid-cols-2 gap-4">
        <TextField label="Gönderen adı" {...text('fromName')} />
        <TextField label="Gönderen e-posta adresi" {...text('fromAddress')} />
        <TextField label="SMTP sunucusu" placeholder="smtp.sirketiniz.com.tr" {...text('host')} />
        <TextField label="Kullanıcı adı" {...text('username')} />
        <TextField label="Yeni parola" type="password" hint={passwordHint(props)} {...text('password')} />
        {stored.passwordSet && (
          <CheckField
            label="Kayıtlı parolayı sil"
            checked={state.clearPassword}
            disabled={disabled}
            onChange={(clearPassword) => onChange({ ...state, clearPassword })}
            className="mt-8"
          />
        )}
      </div>
      <Ayrinti
        baslik="Gelişmiş: güvenlik türü ve port"
        acik={errors.has('smtp.port') || errors.has('smtp.security')}
      >
        <div className="grid grid-cols-2 gap-4">
          <SelectField
            label="Güvenlik türü"
            options={SECURITY_OPTIONS}
            value={state.security}
            error={errors.get('smtp.security')}
            disabled={disabled}
            onChange={choose}
          />
          <TextField label="Port" numeric {...text('port')} />
        </div>
      </Ayrinti>
    </>
  );
}
