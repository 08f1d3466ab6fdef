/*
 * Shows whether a source's mapping profile has been verified against the program's Excel trial
 * balance, with a plain badge when there is no profile.
 */
import { StatusBadge } from '#kit/page/status-badge.tsx';
import { PROFILE_VERIFIED_LABELS, type ProfileVerification } from '#shared/kaynak/profile-verification.ts';

/**
 * Keyed by verification state; the entry is spread straight into the badge's props.
 */
const LOOKS = {
  dogrulandi: {
    tone: 'success',
    description: 'Programdan alınan Excel mizanıyla hesap bazında fark sıfır çıktı.',
  },
  dogrulanmali: {
    tone: 'warning',
    description: 'Excel mizanıyla karşılaştırılıp fark sıfırlanmadan zamanlanmış senkron açılmaz.',
  },
} as const;

export const ProfileBadge = ({ verified }: { verified: ProfileVerification | null }) =>
  verified ? (
    <StatusBadge label={PROFILE_VERIFIED_LABELS[verified]} {...LOOKS[verified]} />
  ) : (
    <StatusBadge label="Eşleme yok" />
  );
