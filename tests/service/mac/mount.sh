#!/bin/sh
echo '/dev/disk3s1s1 on / (apfs, sealed, local, read-only, journaled)'
echo '/dev/disk3s5 on /System/Volumes/Data (apfs, local, journaled, nobrowse, protect)'
echo '//ada@nas/work on /tmp (smbfs, nodev, nosuid, mounted by ada)'
