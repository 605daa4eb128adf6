/*
 * Checks that hydrateCreamCSS swaps references to the stubbed pictures for data URLs, and returns
 * the text unchanged when the path or its spelling does not match.
 */
import { expect, test, vi } from 'vitest';

// The bundler fills this table in, and the module reads it as it loads.
vi.stubGlobal('BUILT_IN_PICTURES', { 'assets/v3/cat.png': '<svg id="cat"/>', 'assets/brand/logo.png': '<svg/>' });
/**
 * A static import would be hoisted above the stub, and the module would load before its table
 * exists.
 */
const { hydrateCreamCSS } = await import('./local_assets');

test('a style text gets every built-in picture, however its reference is written', () => {
  const written = `url(assets/v3/cat.png), url('./assets/brand/logo.png'), url("/assets/v3/cat.png")`;
  const [cat, logo] = ['PHN2ZyBpZD0iY2F0Ii8+', 'PHN2Zy8+'].map(
    (packed) => `url("data:image/svg+xml;base64,${packed}")`,
  );
  expect(hydrateCreamCSS(written)).toBe([cat, logo, cat].join(', '));
});

test.for(['url(../assets/v3/cat.png)', 'url( assets/v3/cat.png )', 'url("assets/v3/dog.png")', 'url(assets/cat.png)'])(
  '%s keeps loading from the host',
  (reference) => {
    expect(hydrateCreamCSS(reference)).toBe(reference);
  },
);
