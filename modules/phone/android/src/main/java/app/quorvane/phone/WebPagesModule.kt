package app.quorvane.phone

import android.webkit.CookieManager
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Whether the phone has something that draws web pages: it can be switched off in the phone's settings. */
class WebPagesModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("QuorvaneWebPages")

    // React Native has asked for the cookies with the first call to the server: nothing more is loaded here.
    Function("canBeShown") { runCatching { CookieManager.getInstance() }.isSuccess }
  }
}
