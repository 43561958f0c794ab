package com.qorvanta.golf.razevivez;

import android.content.Intent;
import android.os.Bundle;
import com.getcapacitor.BridgeActivity;

public class MainActivity extends BridgeActivity {

    @Override
    protected void onCreate(Bundle saved) {
        // Opened again from the list of recent apps, the message or quick action of the last time isn't meant anew.
        boolean isOld = (getIntent().getFlags() & Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0;
        if (saved != null || isOld) setIntent(new Intent(Intent.ACTION_MAIN));
        super.onCreate(saved);
    }
}
