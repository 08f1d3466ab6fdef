/**
 * Draws a glow from the lower right and a fan of thin curves over it, as plain decoration that
 * screen readers skip. The colours come from the theme's variables, and each curve is worked out
 * from its index alone, so the picture is the same on each render.
 */
const LINES = 9;

/** Ledger lines that rise towards the light: the quiet picture behind the sign-in screens. */
export function MorningLines() {
  return (
    <svg
      aria-hidden
      viewBox="0 0 1500 950"
      preserveAspectRatio="xMidYMax slice"
      className="-z-10 absolute inset-0 size-full"
    >
      <defs>
        <radialGradient id="zv-dawn" cx="0.78" cy="1.02" r="0.75">
          <stop offset="0" stopColor="var(--zv-accent)" stopOpacity="0.2" />
          <stop offset="0.55" stopColor="var(--zv-primary)" stopOpacity="0.07" />
          <stop offset="1" stopColor="var(--zv-primary)" stopOpacity="0" />
        </radialGradient>
      </defs>
      <rect width="1500" height="950" fill="url(#zv-dawn)" />
      {Array.from({ length: LINES }, (_, index) => {
        // The left ends lie 9 units apart and the right ends 62, which makes the fan. As y grows
        // downwards, the lines rise to the right: the first from 940 to 800, the ninth from 868 to
        // 304.
        const left = 940 - index * 9;
        // Differs for each line and so serves as its key too. The opacity falls by 0.032 a line
        // and is still 0.084 at the ninth; a twelfth would get a value below zero.
        const right = 800 - index * 62;
        return (
          <path
            key={right}
            d={`M -20 ${left} C 760 ${left - 6}, 1080 ${right + 150}, 1520 ${right}`}
            fill="none"
            stroke="var(--zv-accent)"
            strokeOpacity={0.34 - index * 0.032}
          />
        );
      })}
    </svg>
  );
}
