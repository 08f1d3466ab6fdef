// Runs in the page's own world, in every frame: a script that opens a window gets none, and `guard.js` tells the
// program which address it wanted.
Object.defineProperty(window, 'open', {
  /** @param {string | URL} [url] */
  value(url = '') {
    dispatchEvent(new MessageEvent('zv-pencere', { data: new URL(url, location.href).href }));
    return null;
  },
});
