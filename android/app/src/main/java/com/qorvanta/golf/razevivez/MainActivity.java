package com.qorvanta.golf.razevivez;

import android.content.Intent;
import android.os.Bundle;
import android.webkit.WebSettings;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle saved) {
        // Opened again from the list of recent apps, the message or quick action of the last time isn't meant anew.
        boolean isOld = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (saved != null || isOld) setIntent(new Intent(Intent.ACTION_MAIN));
        registerPlugin(StorePlugin.class);
        super.onCreate(saved);
        if (getBridge() != null) handOnTextSize(getBridge().getWebView().getSettings());
    }

    /** As the page's own text size: what the web view enlarges by itself outgrows the limits that bars set. */
    private static void handOnTextSize(WebSettings settings) {
        settings.setDefaultFontSize(Math.round(16 * settings.getTextZoom() / 100f));
        settings.setTextZoom(100);
    }
}
