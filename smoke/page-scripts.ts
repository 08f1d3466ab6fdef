// Scripts that run inside the window's page. Each is a self-contained function: it crosses to the page as text.

export interface TextOverflow {
  tag: string;
  className: string;
  text: string;
  /** How many pixels the text is wider than its box. */
  over: number;
}

export interface FxStrip {
  text: string;
  width: number;
  clipped: boolean;
}

export interface PageProbe {
  fxStrip: FxStrip | null;
  title: string;
  heading: string | null;
  screen: string | null;
  text: string;
  /**
   * What stands in the input fields, kept apart because innerText doesn't contain it.
   */
  values: string;
  overflowX: boolean;
  textOverflow: TextOverflow[];
  scrollWidth: number;
  clientWidth: number;
  darkClass: boolean;
}

export interface ReadyProbe {
  routerIdle: boolean;
  /** The page carries at least one readiness mark. */
  marked: boolean;
  /** … and every mark says that it is ready. */
  ready: boolean;
}

/** The first texts within an element that are wider than their boxes. The other scripts get it as an argument. */
export function readWideTexts(root: Element): TextOverflow[] {
  const MOST_SAMPLES = 8;
  const TEXT_BOXES = ['block', 'flex', 'grid', 'table-cell', 'list-item', 'inline-block', 'inline-flex'];
  // Declared inside the function, and again in the next script, because a function that crosses as
  // text can't reach anything outside itself.
  const oneLine = (text: string | null) => (text ?? '').replace(/\s+/g, ' ').trim();

  function overflowsVisibly(element: HTMLElement): boolean {
    // Two pixels of excess are tolerated: in a box 100 wide, text of 102 passes and 103 counts. A
    // client width of zero, as inline or undisplayed elements have, is passed over.
    if (element.clientWidth <= 0 || element.scrollWidth <= element.clientWidth + 2) return false;
    const style = getComputedStyle(element);
    // Only text that really spills over is meant: clipped or scrolling boxes and hidden ones drop
    // out. The element must also hold text of its own, so a container isn't reported merely for
    // what a child contains.
    return (
      TEXT_BOXES.includes(style.display) &&
      style.overflowX === 'visible' &&
      style.visibility !== 'hidden' &&
      style.opacity !== '0' &&
      [...element.childNodes].some((node) => node.nodeType === Node.TEXT_NODE && oneLine(node.textContent))
    );
  }

  const found: TextOverflow[] = [];
  for (const element of root.querySelectorAll('*')) {
    // Ends the walk at eight samples, in document order, so a broken screen doesn't flood the
    // report.
    if (found.length === MOST_SAMPLES) break;
    // SVG elements are left out here; their className isn't a string, and slice below would fail
    // on it.
    if (!(element instanceof HTMLElement) || !overflowsVisibly(element)) continue;
    found.push({
      tag: element.tagName.toLowerCase(),
      className: element.className.slice(0, 80),
      text: oneLine(element.textContent).slice(0, 60),
      over: element.scrollWidth - element.clientWidth,
    });
  }
  return found;
}

export function readPage(wideTexts: typeof readWideTexts): PageProbe {
  const oneLine = (text: string | null) => (text ?? '').replace(/\s+/g, ' ').trim();
  const content = document.getElementById('icerik');
  const page = document.documentElement;
  const strip = document.querySelector<HTMLElement>('button[data-testid="kur-seridi"]');
  // A missing strip gets width 0 and is then reported as null, just like one that is in the page
  // but not displayed.
  const stripWidth = strip?.getBoundingClientRect().width ?? 0;
  const fields = document.querySelectorAll<HTMLInputElement | HTMLTextAreaElement>('input, textarea');
  return {
    fxStrip:
      strip && stripWidth > 0
        ? {
            text: oneLine(strip.innerText),
            width: Math.round(stripWidth),
            clipped: strip.scrollWidth > strip.clientWidth + 1 || strip.scrollHeight > strip.clientHeight + 1,
          }
        : null,
    title: document.title,
    heading: document.querySelector('h1')?.textContent?.trim() ?? null,
    screen: document.body.dataset.zvScreen ?? null,
    text: document.body.innerText,
    values: [...fields]
      .map((field) => field.value)
      .filter(Boolean)
      .join('\n'),
    overflowX:
      (content ? content.scrollWidth > content.clientWidth + 1 : false) ||
      page.scrollWidth > page.clientWidth + 1,
    textOverflow: wideTexts(content ?? document.body),
    scrollWidth: (content ?? page).scrollWidth,
    clientWidth: (content ?? page).clientWidth,
    darkClass: page.classList.contains('dark'),
  };
}

/**
 * With no element for the selector, all the flags but the theme are false and the height is 0, so
 * a closed box can't pass for one that fits.
 */
export interface BoxProbe {
  open: boolean;
  /** It lies inside the window. */
  inViewport: boolean;
  /** It, or a body area of it, is wider than its box. */
  overflowX: boolean;
  textOverflow: string[];
  /** Every button of its footer can be seen. */
  footerVisible: boolean;
  height: number;
  viewportHeight: number;
  dark: boolean;
}

/** How a dialog or a popover stands in the window. */
export function readBox(selector: string, wideTexts: typeof readWideTexts): BoxProbe {
  const viewportHeight = window.innerHeight;
  const dark = document.documentElement.classList.contains('dark');
  const box = document.querySelector<HTMLElement>(selector);
  if (!box) {
    const closed = { open: false, inViewport: false, overflowX: false, textOverflow: [] };
    return { ...closed, footerVisible: false, height: 0, viewportHeight, dark };
  }
  // Measured against the window. One pixel of excess is allowed at the right and bottom, since
  // these edges can be fractions: in a window 600 high, a bottom of 600.5 still fits.
  const { top, left, bottom, right, height } = box.getBoundingClientRect();
  const buttons = [...box.querySelectorAll('[data-pencere-alt] button')];
  return {
    open: true,
    inViewport: top >= 0 && left >= 0 && bottom <= viewportHeight + 1 && right <= window.innerWidth + 1,
    overflowX: [box, ...box.querySelectorAll('[data-pencere-govde]')].some(
      (part) => part.scrollWidth > part.clientWidth + 1,
    ),
    textOverflow: wideTexts(box).map(({ text }) => text),
    footerVisible:
      buttons.length > 0 &&
      buttons.every((button) => {
        // Judged by height alone and without tolerance. A box whose footer has no buttons counts
        // as not visible, because the check on an empty list would otherwise come out true.
        const place = button.getBoundingClientRect();
        return place.top >= 0 && place.bottom <= viewportHeight;
      }),
    height: Math.round(height),
    viewportHeight,
    dark,
  };
}

/**
 * Reads two separate signs, the router's state and the page's own marks, and leaves it to the
 * waiting side to combine them.
 */
export function readReadiness(): ReadyProbe {
  interface Place {
    pathname?: string;
  }
  interface PublishedRouter {
    state: { status: string; isLoading: boolean; location?: Place; resolvedLocation?: Place };
  }
  const router = (window as { __TSR_ROUTER__?: PublishedRouter }).__TSR_ROUTER__;

  function routerIdle(): boolean {
    // Sign-in screens stand outside the router.
    if (!document.getElementById('icerik') || !router) return true;
    const { status, isLoading, location: wanted, resolvedLocation: shown } = router.state;
    // The route lives in the hash: "#/tesvik/istisna/kdv?sihirbaz=x" gives "/tesvik/istisna/kdv",
    // and an empty hash gives "/". Both sides are decoded, so an escaped letter doesn't make equal
    // paths differ.
    const path = decodeURI((location.hash.slice(1) || '/').split('?')[0] || '/');
    const isHere = (place?: Place) => decodeURI(place?.pathname ?? '/') === path;
    // An idle status alone isn't enough: right after the hash changes, the router may still be
    // resting on the former screen. So the place it wants and the place it has resolved must both
    // match the hash.
    return status === 'idle' && !isLoading && isHere(wanted) && isHere(shown);
  }

  // A page can carry several marks, and one that isn't "1" holds the whole page back. The length
  // is tested too, because a page without marks would otherwise count as ready.
  const marks = [...document.querySelectorAll('[data-sayfa-hazir]')];
  return {
    routerIdle: routerIdle(),
    marked: marks.length > 0,
    ready: marks.length > 0 && marks.every((mark) => mark.getAttribute('data-sayfa-hazir') === '1'),
  };
}

/** Changes while the page still loads or draws. */
export function readSignature(): string {
  // Joins the length of the visible text with the number of busy signs, as in "1200:2". Comparing
  // two such strings shows whether text has come in or a loading sign has gone, without carrying
  // the whole text out of the page.
  const busy = document.querySelectorAll('[aria-busy="true"], [role="progressbar"], .animate-pulse').length;
  return `${document.body.innerText.length}:${busy}`;
}
