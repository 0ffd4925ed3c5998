import { ast, defineRule, registerDiagnostic } from '@biomejs/runtime/plugin'

/** In the types and in every browser, but not on the phone. `lib` in tsconfig.json keeps out whatever is newer. */
const MISSING = ['toSorted', 'PluralRules', 'RelativeTimeFormat', 'ListFormat', 'DisplayNames', 'Segmenter']

export const engine = defineRule({
  query: ast('JS_NAME'),
  run(node) {
    if (MISSING.includes(node.text))
      registerDiagnostic(node, 'error', `The phone's JavaScript engine has no ${node.text}.`)
  },
})
