/**
 * Draws a square mark of `size` pixels, from the given image if there is one and otherwise from an
 * inline drawing.
 */
interface Props {
  logoDataUrl?: string | null;
  size?: number;
}

/** The installation's logo, or the program's own monogram. */
export function BrandMark({ logoDataUrl, size = 28 }: Props) {
  // An empty string counts as no logo too. The size is repeated as a style because a stylesheet's
  // rule for images would override the attributes.
  if (logoDataUrl)
    return (
      <img
        src={logoDataUrl}
        alt="Marka logosu"
        width={size}
        height={size}
        className="shrink-0 object-contain"
        style={{ width: size, height: size }}
      />
    );
  return (
    <svg role="img" aria-label="Zevra" viewBox="0 0 32 32" width={size} height={size} className="shrink-0">
      <rect width="32" height="32" rx="6" fill="#0F2A47" />
      <rect x="6" y="24" width="20" height="2.5" rx="1.25" fill="#0E9F8E" />
      <text
        x="16"
        y="19"
        textAnchor="middle"
        fill="white"
        fontSize="13"
        fontWeight="bold"
        fontFamily="Inter Variable, Segoe UI, sans-serif"
      >
        ZV
      </text>
    </svg>
  );
}
