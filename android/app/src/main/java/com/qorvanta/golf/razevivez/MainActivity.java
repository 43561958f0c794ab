package com.qorvanta.golf.razevivez;

import android.content.Intent;
import android.os.Bundle;
import android.webkit.WebSettings;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle saved) {
        // From the list of recent apps, Android repeats the message or menu entry that opened the app last time. Drop it.
        boolean isOld = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (saved != null || isOld) setIntent(new Intent(Intent.ACTION_MAIN));
        registerPlugin(StorePlugin.class);
        super.onCreate(saved);
        if (getBridge() != null) handOnTextSize(getBridge().getWebView().getSettings());
    }

    /** Lets the page handle large text itself. The web view's own zoom would also enlarge text that must fit into bars. */
    private static void handOnTextSize(WebSettings settings) {
        settings.setDefaultFontSize(Math.round(16 * settings.getTextZoom() / 100f));
        settings.setTextZoom(100);
    }
}
