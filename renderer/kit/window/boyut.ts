/** Width and height in pixels. */
export interface Boyut {
  genislik: number;
  yukseklik: number;
}

export const PENCERE_EN_AZ: Boyut = { genislik: 420, yukseklik: 320 };
/** Stays free between a window and each edge of the program's own. */
export const PENCERE_KENAR_PAYI = 16;
export const PENCERE_KLAVYE_ADIMI = 24;
/** In a narrower program window nothing is gained by resizing. */
const NARROWEST_VIEWPORT = 720;

export const boyutlandirmaAcikMi = (viewportWidth: number): boolean => viewportWidth >= NARROWEST_VIEWPORT;

function within(wanted: number, viewport: number, least: number): number {
  const most = Math.max(0, viewport - 2 * PENCERE_KENAR_PAYI);
  return Math.round(Math.min(Math.max(wanted, least), most));
}

/** Fits a size into the program's window; where even the smallest doesn't fit, the largest that does. */
export const boyutSinirla = (wanted: Boyut, viewport: Boyut, least: Boyut = PENCERE_EN_AZ): Boyut => ({
  genislik: within(wanted.genislik, viewport.genislik, least.genislik),
  yukseklik: within(wanted.yukseklik, viewport.yukseklik, least.yukseklik),
});

const KEYS: ReadonlyMap<string, Boyut> = new Map([
  ['ArrowRight', { genislik: PENCERE_KLAVYE_ADIMI, yukseklik: 0 }],
  ['ArrowLeft', { genislik: -PENCERE_KLAVYE_ADIMI, yukseklik: 0 }],
  ['ArrowDown', { genislik: 0, yukseklik: PENCERE_KLAVYE_ADIMI }],
  ['ArrowUp', { genislik: 0, yukseklik: -PENCERE_KLAVYE_ADIMI }],
]);

/** The size after an arrow key; null for any other key. */
export function klavyeBoyutu({ genislik, yukseklik }: Boyut, key: string, viewport: Boyut): Boyut | null {
  const step = KEYS.get(key);
  if (!step) return null;
  return boyutSinirla(
    { genislik: genislik + step.genislik, yukseklik: yukseklik + step.yukseklik },
    viewport,
  );
}

const isLength = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value > 0;

/** Reads a stored size; null when the text holds none. */
export function saklananBoyut(text: string | null): Boyut | null {
  try {
    const { genislik, yukseklik } = Object(JSON.parse(text ?? ''));
    return isLength(genislik) && isLength(yukseklik) ? { genislik, yukseklik } : null;
  } catch {
    return null;
  }
}
