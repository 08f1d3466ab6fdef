// The bridge: the page's only way to the main process.
{
  const LONGEST_NAME = 100;

  const zv = Object.freeze({
    /** @param {unknown} name @param {unknown} [payload] @param {{ gecici?: unknown, work?: unknown }} [context] */
    invoke(name, payload = {}, context) {
      if (typeof name !== 'string' || name.length > LONGEST_NAME)
        return Promise.resolve({ ok: false, error: { code: 'DOGRULAMA', message: 'İşlem adı geçersiz.' } });
      const added = {
        ...(context?.gecici === true && { gecici: true }),
        ...(typeof context?.work === 'string' && { work: context.work }),
      };
      return channel.call({ name, payload, ...(Object.keys(added).length && { context: added }) });
    },
    /** @param {string} event @param {(payload: unknown) => void} callback */
    on(event, callback) {
      /** @type {typeof callback | undefined} */
      let listener = callback;
      channel.onEvent((name, payload) => {
        if (name === event) listener?.(payload);
      });
      return () => {
        listener = undefined;
      };
    },
  });
  Object.defineProperty(window, 'zv', { value: zv, enumerable: true });
}
