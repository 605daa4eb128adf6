// Lint rules for calls that Chromium 83 accepts and then gets wrong, so that neither compiler nor name bans see them, and
// for patterns that an old iPhone refuses.

const calls = (node, pattern) => pattern.test(node.callee.property?.name ?? node.callee.name ?? '');

const hasSignal = (argument) => argument.properties?.some((property) => property.key?.name === 'signal');

const textOf = (argument) => argument?.quasis?.map(({ value }) => value.raw).join('') ?? String(argument?.value);

const takesSelector = /^(querySelector|querySelectorAll|closest|matches|closestTo|findAll|partOf)$/;

const newSelector = /:(is|where|has)\(|:not\([^)]*,|:(modal|focus-visible)/;

/** Whether another argument follows after a spread one. */
const spreadsEarly = (node) => node.arguments.slice(0, -1).some(({ type }) => type === 'SpreadElement');

const callRule = (message, isWrong) => ({
  create: (context) => ({
    CallExpression: (node) => {
      if (isWrong(node)) context.report({ node, message });
    },
  }),
});

const lookbehindRule = {
  create: (context) => {
    const message = 'iOS refuses the whole script for a lookbehind before 16.4: match what comes before in a group.';
    const check = (node, text) => /\(\?<[=!]/.test(text) && context.report({ node, message });
    // A pattern, or a text that may become one.
    return {
      Literal: (node) => check(node, node.raw),
      TemplateElement: (node) => check(node, node.value.raw),
    };
  },
};

export default {
  meta: { name: 'chromium83' },
  rules: {
    'no-listener-signal': callRule(
      'Chromium 83 ignores `signal`, so the listener would stay for ever: register it with a Lifetime.',
      (node) => calls(node, /^(addEventListener|listen)$/) && node.arguments.some(hasSignal),
    ),
    'no-new-selector': callRule(
      'Chromium 83 throws on :is, :where, :has, :not(a, b), :modal and :focus-visible: use a list, or filter in code.',
      (node) => calls(node, takesSelector) && node.arguments.some((argument) => newSelector.test(textOf(argument))),
    ),
    'no-early-spread-in-chain': callRule(
      'Chromium 83 makes this call even where `?.` should skip it: spread only the last argument.',
      (node) => (node.optional || node.callee.optional) && spreadsEarly(node),
    ),
    'no-lookbehind': lookbehindRule,
  },
};
