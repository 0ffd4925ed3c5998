const { createElement } = require('react')
const { configure } = require('@testing-library/react-native')
const { act, create } = require('react-test-renderer')

configure({ asyncUtilTimeout: 10_000 })

// A wait that isn't over yet has Jest print the element that it has found: by its name, not with all that hangs on it,
// which takes seconds at each look.
let page
act(() => {
  page = create(createElement('View'))
})
Object.getPrototypeOf(page.root).toJSON = function () {
  return `<${this.type}>`
}
