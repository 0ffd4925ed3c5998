// The router hides covered pages with `display: none`, which gives them no size, and a list without a size renders all
// rows and loads more. So covered pages keep their layout, as on a phone, and are only invisible.
const style = document.createElement('style')
style.textContent = `[aria-hidden='true'][style*='display: none'] { display: flex !important; visibility: hidden }`
document.head.append(style)
