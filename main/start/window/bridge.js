// The bridge: the page's only way to the main process.
{
  const LONGEST_NAME = 100;

  const zv = Object.freeze({
    /** @param {unknown} name @param {unknown} [payload] @param {{ gecici?: unknown }} [context] */
    invoke(name, payload = {}, context) {
      if (typeof name !== 'string' || name.length > LONGEST_NAME)
        return Promise.resolve({ ok: false, error: { code: 'DOGRULAMA', message: 'İşlem adı geçersiz.' } });
      return channel.call({ name, payload, ...(context?.gecici === true && { context: { gecici: true } }) });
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
