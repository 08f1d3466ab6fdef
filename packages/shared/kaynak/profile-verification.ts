/** Whether a source's accounts were compared with the trial balance that the program itself gives. */
export type ProfileVerification = 'dogrulandi' | 'dogrulanmali';

export const PROFILE_VERIFIED_LABELS: Readonly<Record<ProfileVerification, string>> = {
  dogrulandi: 'Eşleme doğrulandı',
  dogrulanmali: 'Eşleme doğrulanmalı',
};
