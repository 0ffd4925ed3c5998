const { createElement } = require('react')
const { configure } = require('@testing-library/react-native')
const { act, create } = require('react-test-renderer')

configure({ asyncUtilTimeout: 10_000 })

// At each failed attempt of `waitFor`, Jest prints the element that was found. Its whole tree would take seconds, so
// only its type is printed. React doesn't export the elements' class, so it is taken from an element.
let rendered
act(() => {
  rendered = create(createElement('View'))
})
Object.getPrototypeOf(rendered.root).toJSON = function () {
  return `<${this.type}>`
}
