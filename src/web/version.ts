// The number of this front-end build, and the names under which the pages and the host see it.

export const frontendBuild = 239;
export const buildTag = `product-local${frontendBuild}`;
export const uiVersion = `summit-local${frontendBuild}-20261028`;
