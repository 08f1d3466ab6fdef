/*
 * Lets the user pick a Windows identity or an SQL Server user, and turns what was typed into the
 * login that a call sends. The fields keep no state: each change hands the host a whole new
 * TypedLogin. Before sending, the host's value goes through loginOf, which nulls what the chosen
 * kind doesn't use.
 */
import { ChoiceField } from '#kit/fields/choice-field.tsx';
import { TextField } from '#kit/fields/controlled-fields.tsx';

/**
 * Both texts are strings, '' when untouched. For an SQL login loginOf turns an empty password into
 * null, but leaves an empty username as ''.
 */
export interface TypedLogin {
  auth: 'sql' | 'windows';
  username: string;
  password: string;
}

export const WINDOWS_LOGIN: TypedLogin = { auth: 'windows', username: '', password: '' };

const AUTH_LABELS = { windows: 'Windows kimliği', sql: 'SQL Server kullanıcısı' };

/** What was typed for an SQL login stays behind when the Windows identity is chosen. */
export const loginOf = ({ auth, username, password }: TypedLogin) =>
  auth === 'sql' ? { auth, username, password: password || null } : { auth, username: null, password: null };

interface Props {
  /** Whose login it is: "Yönetici". */
  whose: string;
  value: TypedLogin;
  onChange(value: TypedLogin): void;
}

export const LoginFields = ({ whose, value, onChange }: Props) => (
  <div className="grid grid-cols-[repeat(auto-fill,minmax(13rem,1fr))] gap-3">
    <ChoiceField
      label={`${whose} kimliği`}
      values={['windows', 'sql']}
      labels={AUTH_LABELS}
      value={value.auth}
      onChange={(auth) => onChange({ ...value, auth })}
    />
    {value.auth === 'sql' && (
      <>
        <TextField
          label={`${whose} kullanıcı adı`}
          value={value.username}
          onChange={(username) => onChange({ ...value, username })}
        />
        <TextField
          label={`${whose} parolası`}
          type="password"
          value={value.password}
          onChange={(password) => onChange({ ...value, password })}
        />
      </>
    )}
  </div>
);
