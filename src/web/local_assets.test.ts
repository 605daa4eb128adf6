import { expect, test, vi } from 'vitest';

// The bundler fills this table in, and the module reads it as it loads.
vi.stubGlobal('BUILT_IN_PICTURES', { 'assets/v3/cat.png': 'data:cat', 'assets/brand/logo.png': 'data:logo' });
const { hydrateCreamCSS } = await import('./local_assets');

test('a style text gets every built-in picture, however its reference is written', () => {
  const written = `url(assets/v3/cat.png), url('./assets/brand/logo.png'), url("/assets/v3/cat.png")`;
  expect(hydrateCreamCSS(written)).toBe('url("data:cat"), url("data:logo"), url("data:cat")');
});

test.for(['url(../assets/v3/cat.png)', 'url( assets/v3/cat.png )', 'url("assets/v3/dog.png")', 'url(assets/cat.png)'])(
  '%s keeps loading from the host',
  (reference) => {
    expect(hydrateCreamCSS(reference)).toBe(reference);
  },
);
