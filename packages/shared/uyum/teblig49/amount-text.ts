/** Kuruş; none for no amount, "okunamadi" for a text that is no amount. */
export function tutarMetniniCoz(typed: string): number | null | 'okunamadi' {
  const text = typed.replace(/[₺\s]/g, '').replace(/tl$/i, '');
  // A dot before exactly three last characters separates thousands.
  const decimalMark =
    text.includes(',') || !/\.[^.]{3}$/.test(text)
      ? Math.max(text.indexOf(','), text.includes(',') ? -1 : text.lastIndexOf('.'))
      : -1;
  const whole = (decimalMark < 0 ? text : text.slice(0, decimalMark)).replaceAll('.', '');
  const fraction = decimalMark < 0 ? '' : text.slice(decimalMark + 1);
  if (!/^\d*$/.test(whole) || !/^\d{0,2}$/.test(fraction)) return 'okunamadi';
  const minor = Number(whole + fraction.padEnd(2, '0'));
  return Number.isSafeInteger(minor) ? minor || null : 'okunamadi';
}
