// A browser gives what it doesn't display no size, and a list without one draws all its rows and asks for more. So a
// page beneath another keeps its layout, as it does on a phone, and is only not seen.
const style = document.createElement('style')
style.textContent = `[aria-hidden='true'][style*='display: none'] { display: flex !important; visibility: hidden }`
document.head.append(style)
